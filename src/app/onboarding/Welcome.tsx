/*
 * Shows the app's sign above a translated greeting, with nothing to tap or load.
 */
import { useTranslation } from 'react-i18next';
import css from './Welcome.module.css';

export default function Welcome() {
  const { t } = useTranslation();
  return (
    <main className={css.page}>
      <img className={css.sign} src="/icon.svg" alt="" />
      <h1 className={css.greeting}>{t('home.welcome')}</h1>
    </main>
  );
}
