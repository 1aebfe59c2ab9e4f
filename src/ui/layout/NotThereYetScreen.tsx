import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import css from './MessageView.module.css';

/** Stands for every screen that is still to come. */
export default function NotThereYet() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const leave = () => (navigation.canGoBack() ? navigation.goBack() : navigation.navigate('IlkEkran'));
  return (
    <main className={css.page}>
      <div className={css.card}>
        <span className={css.sign} aria-hidden="true">
          🌱
        </span>
        <h1 className={css.title}>{t('app.notThere.title')}</h1>
        <p className={css.body}>{t('app.notThere.body')}</p>
        <RaisedButton onClick={leave}>{t('app.notThere.back')}</RaisedButton>
      </div>
    </main>
  );
}
