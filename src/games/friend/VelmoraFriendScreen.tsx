import { mdiCalendarCheck, mdiRefresh } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Confetti } from '../../ui/layout/Confetti.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { reveal } from '../shared/reveal.ts';
import { SaveFailure } from '../shared/SaveFailure.tsx';
import { TextLines } from '../shared/TextLines.tsx';
import { FriendAvatarCard } from './FriendAvatarCard.tsx';
import { ActivityButtonRow, FriendFoodPicker } from './FriendPickers.tsx';
import { FriendSummaryCard } from './FriendSummaryCard.tsx';
import css from './friend.module.css';
import { GoalCard } from './GoalCard.tsx';
import { useVelmoraFriend } from './useVelmoraFriend.ts';

const RULE_KEYS = [
  'friendGame.avatarSubtitle',
  'friendGame.ruleFormula',
  'friendGame.ruleOverburn',
  'friendGame.lowIntakeWarning',
];

export default function VelmoraFriendScreen() {
  const { t } = useTranslation();
  const game = useVelmoraFriend();
  if (!game.friend) return <PendingState page of={game.status} />;
  const { state, goalPlan } = game.friend;
  return (
    <ScreenBody eyebrow={t('friendGame.eyebrow')} title={t('friendGame.title')} subtitle={t('friendGame.subtitle')}>
      <div className={css.play}>
        <FriendAvatarCard state={state} move={game.move} />
        <FriendFoodPicker given={state.selectedFoods} onSelect={game.feed} />
        <ActivityButtonRow onPress={game.exercise} />
      </div>
      <ButtonRow>
        <RaisedButton icon={mdiCalendarCheck} onClick={game.finishDay}>
          {t('friendGame.finishDay')}
        </RaisedButton>
        <RaisedButton tone="light" icon={mdiRefresh} onClick={game.resetDay}>
          {t('friendGame.resetDay')}
        </RaisedButton>
      </ButtonRow>
      <SaveFailure of={game.saving} />
      {game.saving.answer && (
        <div ref={reveal}>
          <FriendSummaryCard {...game.saving.answer} />
        </div>
      )}
      <GoalCard goal={goalPlan} weight={state.weight} onLock={game.askToLock} onLocked={game.tellLocked} />
      <SectionCard title={t('friendGame.ruleTitle')}>
        <TextLines lines={RULE_KEYS.map((key) => t(key))} />
      </SectionCard>
      {game.celebratedTarget && <Confetti key={game.celebratedTarget} pieces={150} duration={4200} />}
    </ScreenBody>
  );
}
