import { useTranslation } from 'react-i18next';
import { raisedButtonBase } from '../ui/forms/raisedButton.ts';
import css from './HungryButton.module.css';

/** Opens what there is to eat within today's calories. */
export function HungryButton({ onClick }: { onClick: () => void }) {
  const { t } = useTranslation();
  return (
    <button type="button" className={css.button} style={raisedButtonBase} onClick={onClick}>
      <span className={css.badge} aria-hidden="true">
        🍽️
      </span>
      <span>
        <span className={css.title}>{t('hungry.cardTitle')}</span>
        <span className={css.subtitle}>{t('hungry.cardSubtitle')}</span>
      </span>
    </button>
  );
}
