import { mdiChevronDown, mdiChevronUp, mdiMinus, mdiPlus } from '@mdi/js';
import { clsx } from 'clsx';
import { memo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import css from './BeverageLine.module.css';
import {
  getLocalizedNonWaterBeverageAmountLabel,
  getLocalizedNonWaterBeverageTitle,
  isOwnBeverage,
} from './beverageCatalogue.ts';
import type { BeverageAction, BeverageRow } from './beverageRules.ts';

const KCAL = { maximumFractionDigits: 1 };

interface BeverageLineProps {
  drink: BeverageRow;
  onChange: (drink: BeverageRow, action: BeverageAction) => void;
}

/** One drink: its buttons count it, its name opens the rest of what there is to say and do. */
export const BeverageLine = memo(function BeverageLine({ drink, onChange }: BeverageLineProps) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const { emoji, amountLabel, calories, count, totalCalories } = drink;
  const title = getLocalizedNonWaterBeverageTitle(drink, t);
  const serving = isOwnBeverage(drink) ? amountLabel : getLocalizedNonWaterBeverageAmountLabel(amountLabel, t);
  return (
    <li className={css.line}>
      <div className={css.row}>
        <button type="button" className={css.drink} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          <span className={css.emoji} aria-hidden="true">
            {emoji}
          </span>
          <span className={css.words}>
            <span className={css.title} dir="auto">
              {title}
              <Icon path={isOpen ? mdiChevronUp : mdiChevronDown} size={18} className={css.sign} />
            </span>
            <span className={css.serving}>
              <bdi>{serving}</bdi> • {formatNumber(calories, KCAL)} {t('common.kcal')}
            </span>
          </span>
        </button>
        <span className={clsx(css.counter, count > 0 && css.counted)}>
          {count > 0 && (
            <>
              <Step
                sign={mdiMinus}
                label={`${t('waterAnim.removeBeverage')}: ${title}`}
                onClick={() => onChange(drink, 'remove')}
              />
              <output className={css.count}>{count}</output>
            </>
          )}
          <Step
            sign={mdiPlus}
            label={`${t('waterAnim.addBeverage')}: ${title}`}
            onClick={() => onChange(drink, 'add')}
          />
        </span>
      </div>
      {isOpen && (
        <div className={css.more}>
          <p className={css.today}>
            <Badge>{`${t('waterAnim.todayLabel')} ${count}`}</Badge>
            {t('waterAnim.totalDrinkCalories', { calories: formatNumber(totalCalories, KCAL) })}
          </p>
          <RaisedButton small look="soft" tone="light" className={css.delete} onClick={() => onChange(drink, 'clear')}>
            {t('adminDashboard.actions.delete')}
          </RaisedButton>
        </div>
      )}
    </li>
  );
});

function Step({ sign, label, onClick }: { sign: string; label: string; onClick: () => void }) {
  return (
    <button type="button" className={css.step} aria-label={label} onClick={onClick}>
      <Icon path={sign} size={20} />
    </button>
  );
}
