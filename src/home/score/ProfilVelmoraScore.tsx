import { mdiBellOutline, mdiRefresh } from '@mdi/js';
import type { TFunction } from 'i18next';
import { useTranslation } from 'react-i18next';
import { allowNotices, canShowNotices } from '../../device/noticePermission.ts';
import { phone } from '../../phone/index.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { Later } from '../../ui/layout/Later.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { SaglikliGidaBilinciKart } from '../../ui/quiz/SaglikliGidaBilinciKart.tsx';
import { ScoreReports } from './ScoreReports.tsx';
import { ScoreSheet } from './ScoreSheet.tsx';
import { ShareScoreButton } from './ShareScoreButton.tsx';
import { useScoreCard } from './useScoreCard.ts';

/** A tap on a phone that shows no notices yet asks for them first. */
async function checkNotices(t: TFunction) {
  const { pushKontrolEt } = await import('../../device/reminders/pushKontrolEt.ts');
  if (!(await canShowNotices())) await allowNotices();
  if ((await canShowNotices()) && (await pushKontrolEt()) === 0) phone.toasts.show(t('app.score.nothingNew'), 'short');
}

export default function ProfilVelmoraScore() {
  const { t } = useTranslation();
  const { status, card } = useScoreCard();
  const check = useBusy();
  if (status.isLoading) return <LoadingState page label={t('scoreCard.loading')} />;
  if (!card) {
    return (
      <ScreenBody title={t('scoreCard.title')}>
        <StatusLine tone="danger">{t('scoreCard.fetchError')}</StatusLine>
        <SaglikliGidaBilinciKart detayli />
        <RaisedButton wide onClick={status.reload}>
          {t('scoreCard.retry')}
        </RaisedButton>
      </ScreenBody>
    );
  }

  const { trends, isLosingAnAim, ...sheet } = card;
  return (
    <ScreenBody title={t('scoreCard.title')} subtitle={t('scoreCard.subtitle')}>
      <ScoreSheet {...sheet} />
      <ShareScoreButton {...sheet} />
      {isLosingAnAim && <StatusLine>{t('scoreCard.hint')}</StatusLine>}
      <Later>
        <ScoreReports trends={trends} />
        <ButtonRow>
          <RaisedButton look="soft" tone="light" icon={mdiRefresh} busy={status.isRefreshing} onClick={status.reload}>
            {t('scoreCard.refresh')}
          </RaisedButton>
          <RaisedButton
            look="soft"
            tone="light"
            icon={mdiBellOutline}
            busy={check.isBusy}
            onClick={() => check.run(() => checkNotices(t))}
          >
            {t('scoreCard.notificationCheck')}
          </RaisedButton>
        </ButtonRow>
      </Later>
    </ScreenBody>
  );
}
