import { mdiPencilOutline } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDateTime } from '../../core/i18n/format.ts';
import type { FriendChallenge, FriendChallengeParticipant } from '../../core/records/social/friendChallenges.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { describeActivity } from '../../ui/friends/challengeActivities.ts';
import { UserNames, UserText } from '../../ui/friends/UserText.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import css from './ChallengeCard.module.css';
import { getChallengePointPreview, hasCompleted, hasJoined, ownEntry } from './challengeRules.ts';
import { answerChallenge, type ChallengeAnswer } from './challengeService.ts';
import { TitleSheet } from './TitleSheet.tsx';

const STATUSES = {
  none: { label: 'challenge.status.notJoined', tone: 'slate' },
  pending: { label: 'challenge.status.pending', tone: 'warning' },
  joined: { label: 'challenge.status.in', tone: 'blue' },
  declined: { label: 'challenge.status.out', tone: 'slate' },
  completed: { label: 'challenge.status.completed', tone: 'success' },
} as const;

interface ChallengeCardProps {
  challenge: FriendChallenge;
  /** Nobody can have completed it before. */
  hasBegun: boolean;
  userId: string;
  onAnswered: () => void;
}

export function ChallengeCard({ challenge, hasBegun, userId, onAnswered }: ChallengeCardProps) {
  const { t } = useTranslation();
  const { isBusy, run } = useBusy();
  const [isEditing, setEditing] = useState(false);
  const status = ownEntry(challenge, userId)?.status ?? 'none';
  const isCreator = challenge.creatorUserId === userId;
  const activity = describeActivity(challenge.activityType, t);
  const joined = challenge.participants.filter(hasJoined);
  const completed = challenge.participants.filter(hasCompleted);

  const answer = (chosen: ChallengeAnswer) =>
    run(async () => {
      if (await answerChallenge(challenge.id, userId, chosen)) onAnswered();
    });
  const people = (label: string, participants: FriendChallengeParticipant[]) =>
    participants.length > 0 && (
      <p className={css.people}>
        <strong>{label}</strong>
        <UserNames names={participants.map((one) => (one.userId === userId ? t('challenge.self') : one.userName))} />
      </p>
    );

  return (
    <article className={css.card}>
      <div className={css.head}>
        <span className={css.icon}>
          <Icon path={activity.icon} />
        </span>
        <div className={css.words}>
          <h3 className={css.title}>
            <UserText>{challenge.title}</UserText>
          </h3>
          <p className={css.facts}>
            {isCreator ? t('challenge.createdByYou') : <UserText>{challenge.creatorName}</UserText>} •{' '}
            <UserText>{activity.name}</UserText>
          </p>
        </div>
        <Badge tone={STATUSES[status].tone}>{t(STATUSES[status].label)}</Badge>
      </div>
      <div className={css.facts}>
        <p>{t('challenge.start', { value: formatDateTime(challenge.startAt) })}</p>
        <p>{t('challenge.end', { value: formatDateTime(challenge.endAt) })}</p>
        <p>{t('challenge.joinedCompleted', { joined: joined.length, completed: completed.length })}</p>
        <p className={css.reward}>{t('challenge.reward', { value: getChallengePointPreview(challenge, userId) })}</p>
      </div>
      {people(t('challenge.joinedPeople'), joined)}
      {people(t('challenge.completedPeople'), completed)}
      {status !== 'completed' && (
        <ButtonRow>
          {status === 'joined' ? (
            hasBegun && (
              <RaisedButton
                small
                tone="success"
                busy={isBusy}
                busyLabel={t('challenge.wait')}
                onClick={() => answer('completed')}
              >
                {t('challenge.done')}
              </RaisedButton>
            )
          ) : (
            <RaisedButton small busy={isBusy} busyLabel={t('challenge.wait')} onClick={() => answer('joined')}>
              {t(isCreator ? 'challenge.meToo' : 'challenge.status.in')}
            </RaisedButton>
          )}
          <RaisedButton small look="soft" tone="light" onClick={() => answer('declined')}>
            {t('challenge.status.out')}
          </RaisedButton>
        </ButtonRow>
      )}
      {isCreator && (
        <RaisedButton small look="soft" tone="light" icon={mdiPencilOutline} onClick={() => setEditing(true)}>
          {t('challenge.editButton')}
        </RaisedButton>
      )}
      {isEditing && <TitleSheet challenge={challenge} onClose={() => setEditing(false)} />}
    </article>
  );
}
