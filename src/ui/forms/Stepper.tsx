import { mdiMinus, mdiPlus } from '@mdi/js';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import { Icon } from '../layout/Icon.tsx';
import css from './Stepper.module.css';

interface StepperProps {
  label: string;
  /** The value as it is read: "80%". */
  value: string;
  onLess: () => void;
  onMore: () => void;
}

/** A value that goes up and down by one step. */
export function Stepper({ label, value, onLess, onMore }: StepperProps) {
  const { t } = useTranslation();
  const id = useId();
  return (
    <fieldset className={css.stepper} aria-labelledby={id}>
      <span id={id} className={css.label}>
        {label}
      </span>
      <span className={css.control}>
        <button type="button" className={css.button} aria-label={t('app.stepper.less')} onClick={onLess}>
          <Icon path={mdiMinus} size={20} />
        </button>
        <output className={css.value}>{value}</output>
        <button type="button" className={css.button} aria-label={t('app.stepper.more')} onClick={onMore}>
          <Icon path={mdiPlus} size={20} />
        </button>
      </span>
    </fieldset>
  );
}
