import { mdiCupWater } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import type { WaterRaceDayState } from '../../core/records/habits/waterRace.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { GLASS_ML } from '../water/waterRules.ts';
import css from './GameCard.module.css';
import { TANK_GLASSES } from './raceRules.ts';
import type { WaterRace } from './useWaterRace.ts';

function RoundStatus({ race, day }: { race: WaterRace; day: WaterRaceDayState }) {
  const { t } = useTranslation();
  const { roundState, rewardPoints } = race;
  if (race.isLocked) {
    if (!rewardPoints) return <StatusLine tone="warning">{t('app.race.lockedHint')}</StatusLine>;
    return <StatusLine tone="success">{t('app.race.rewarded', { value: formatNumber(rewardPoints) })}</StatusLine>;
  }
  if (!roundState) return <StatusLine>{t('app.race.idleHint')}</StatusLine>;
  if (roundState === 'running') return <StatusLine>{t('app.race.runningHint')}</StatusLine>;
  if (roundState === 'saving') return <StatusLine>{t('profileScreen.saving')}</StatusLine>;
  if (roundState === 'notSaved') return <StatusLine tone="danger">{t('app.vitals.notSaved')}</StatusLine>;
  const sending = { synced: t('app.race.synced'), pending: t('app.race.waiting'), refused: '' };
  return (
    <StatusLine tone="success">
      {t('app.race.finishedHint', { value: formatNumber(race.roundGlasses) })}{' '}
      {isAccountId(day.userId) && sending[day.syncStatus ?? 'pending']}
    </StatusLine>
  );
}

export function GameCard({ race, day }: { race: WaterRace; day: WaterRaceDayState }) {
  const { t } = useTranslation();
  const isRunning = race.roundState === 'running';
  const filled = Math.min(100, Math.round((day.totalGlasses / TANK_GLASSES) * 100));
  const startLabel = isRunning ? t('app.race.restart') : race.roundState ? t('app.race.again') : t('breath.start');
  return (
    <SectionCard title={t('app.race.tank')} hint={t('app.race.tankHint')}>
      <div className={css.tank}>
        <div className={css.water} style={{ translate: `0 ${100 - filled}%` }} />
        <span className={css.elephant} aria-hidden="true">
          🐘
        </span>
        <span className={css.timer} role="timer">
          {formatNumber(race.secondsLeft, { style: 'unit', unit: 'second', unitDisplay: 'narrow' })}
        </span>
        <span className={css.total}>
          {t('app.race.total', {
            glasses: formatNumber(day.totalGlasses),
            ml: formatNumber(day.totalGlasses * GLASS_ML),
          })}
        </span>
      </div>
      <Figures>
        <Figure label={t('app.race.thisRound')} value={formatNumber(race.roundGlasses)} highlight={isRunning} />
        <Figure label={t('app.race.bestMinute')} value={formatNumber(day.bestMinuteGlasses)} />
        <Figure label={t('app.race.rounds')} value={formatNumber(day.roundCount)} />
      </Figures>
      <ButtonRow>
        <RaisedButton
          look={isRunning ? 'soft' : 'base'}
          tone={isRunning ? 'light' : 'blue'}
          disabled={race.isLocked}
          onClick={race.handleStartRound}
        >
          {race.isLocked ? t('app.race.locked') : startLabel}
        </RaisedButton>
        <RaisedButton icon={mdiCupWater} disabled={!isRunning} onClick={race.handleDrink}>
          {t('waterAnim.addWater')}
        </RaisedButton>
      </ButtonRow>
      <RoundStatus race={race} day={day} />
    </SectionCard>
  );
}
