import { mdiLock, mdiLockOpenVariantOutline } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDate, formatNumber } from '../../core/i18n/format.ts';
import type { FriendGoalPlan } from '../../core/records/games/friendGame.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { TextLines } from '../shared/TextLines.tsx';
import css from './friend.module.css';
import { targetOf } from './friendTexts.ts';
import { forecastGoal, goalChoices, isInForce, isReached } from './goalRules.ts';

interface GoalCardProps {
  goal: FriendGoalPlan;
  weight: number;
  onLock: (target: number) => void;
  /** The goal in force was tapped. */
  onLocked: (target: number) => void;
}

function centreChosenChip(holder: HTMLElement | null) {
  const chip = holder?.querySelector('[aria-pressed="true"]')?.getBoundingClientRect();
  if (chip) holder?.firstElementChild?.scrollBy({ left: chip.x + chip.width / 2 - innerWidth / 2 });
}

export function GoalCard({ goal, weight, onLock, onLocked }: GoalCardProps) {
  const { t } = useTranslation();
  const [selected, setSelected] = useState<number>();
  const inForce = isInForce(goal, weight);
  const target = inForce ? goal.targetWeight : (selected ?? goal.targetWeight);
  const forecast = forecastGoal({ ...goal, targetWeight: target }, weight, new Date());
  const chips = goalChoices(goal).map((kg) => ({
    value: kg,
    label: t('body.historyWeightValue', { weight: kg }),
    disabled: inForce && kg !== Math.round(target),
  }));
  return (
    <SectionCard title={t('friendGame.goalTitle')} tone={forecast.isGood ? 'success' : 'warning'}>
      <p>{t('friendGame.goalLead', { current: formatNumber(weight, 1), ...targetOf(target) })}</p>
      <div className={css.lock}>
        <strong>{t('friendGame.goalLockLabel', targetOf(target))}</strong>
        <RaisedButton
          small
          tone={inForce ? 'blue' : 'light'}
          icon={inForce ? mdiLock : mdiLockOpenVariantOutline}
          onClick={() => (inForce ? onLocked : onLock)(target)}
        >
          {t(inForce ? 'friendGame.goalLockedShort' : 'friendGame.goalLockAction')}
        </RaisedButton>
      </div>
      <p className={css.quiet}>
        {inForce ? t('friendGame.goalLockedInline', targetOf(target)) : t('friendGame.goalPickerHint')}
      </p>
      <div ref={centreChosenChip}>
        <ChoiceChips
          sideways
          label={t('friendGame.goalTitle')}
          chips={chips}
          selected={Math.round(target)}
          onSelect={inForce ? onLocked : setSelected}
        />
      </div>
      {isReached(goal, weight) && (
        <EmptyState
          picture="🏆"
          title={t('friendGame.goalCelebrateTitle')}
          text={t('friendGame.goalCelebrateBody', targetOf(goal.targetWeight))}
        />
      )}
      <TextLines
        lines={[
          t(forecast.headlineKey, { date: formatDate(forecast.projectedAt) }),
          t('friendGame.goalProgressMeta', { days: forecast.elapsedDays, lost: formatNumber(forecast.lostWeight, 1) }),
          t('friendGame.goalProgressTail', {
            remain: formatNumber(forecast.remaining, 1),
            pace: formatNumber(forecast.pacePerDay, 2),
          }),
        ]}
      />
    </SectionCard>
  );
}
