import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { EmptyState } from './EmptyState.tsx';

/** For the demo user, where something needs an account: leads to the first screen, which has every way to one. */
export function AccountHint({ text }: { text?: ReactNode }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <EmptyState
      text={
        <>
          {text} {t('app.account.recordsComeAlong')}
        </>
      }
      action={
        <RaisedButton onClick={() => navigation.navigate('IlkEkran')}>{t('app.account.signUpOrLogIn')}</RaisedButton>
      }
    />
  );
}
