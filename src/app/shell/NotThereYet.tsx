import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import css from './MessageView.module.css';

/** Stands for every screen that is still to come. */
export default function NotThereYet() {
  const { t } = useTranslation();
  const navigation = useNavigation();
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
