import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import css from '../../ui/layout/MessageView.module.css';

/** Shown in place of the employer screens to a user without corporate access. */
export default function CorporateLockedScreen({ onBackHome }: { onBackHome: () => void }) {
  const { t, i18n } = useTranslation();
  const navigation = useAppNavigation();
  const eyebrow = t('membership.corporatePanel');
  return (
    <main className={css.page}>
      <div className={css.card}>
        <p className={css.eyebrow}>{eyebrow.toLocaleUpperCase(i18n.language)}</p>
        <h1 className={css.title}>{t('membership.corporateAccessTitle')}</h1>
        <p className={css.body}>{t('membership.corporateAccessBody')}</p>
        <RaisedButton onClick={() => navigation.navigate('DavetKullan')}>{t('app.invite.haveCode')}</RaisedButton>
        <RaisedButton look="soft" tone="light" onClick={onBackHome}>
          {t('common.backHome')}
        </RaisedButton>
      </div>
    </main>
  );
}
