import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { useScreenData } from '../hooks/useScreenData.ts';
import { EmptyState } from './EmptyState.tsx';

interface AccountHintProps {
  /** What needs an account. */
  text?: ReactNode;
}

/** For the demo user, where something needs an account: leads to the first screen, which has every way to one. */
export function AccountHint({ text }: AccountHintProps) {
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

/** What only an account can do. The demo user reads that in its place, and not after the work. */
export function NeedsAccount({ text, children }: AccountHintProps & { children: ReactNode }) {
  const { data: user } = useScreenData({ read: async (current) => current });
  if (!user) return null;
  return user.demo ? <AccountHint text={text} /> : children;
}
