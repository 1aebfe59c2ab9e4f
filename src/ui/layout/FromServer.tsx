import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { isSignedOutByServer } from '../../core/session/session.ts';
import { LinkButton } from '../forms/LinkButton.tsx';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { EmptyState } from './EmptyState.tsx';
import { LoadingState } from './LoadingState.tsx';
import { StatusLine } from './StatusLine.tsx';

/** Undefined until it is known. */
function useSignedOutByServer(): boolean | undefined {
  const [isSignedOut, setSignedOut] = useState<boolean>();
  useFocusEffect(
    useCallback(() => {
      let isFocused = true;
      void isSignedOutByServer().then((answer) => isFocused && setSignedOut(answer));
      return () => {
        isFocused = false;
      };
    }, []),
  );
  return isSignedOut;
}

interface FromServerProps {
  /** What `useScreenData` returns. */
  of: { isRefreshing: boolean; reload: () => unknown };
  hasFailed: boolean;
}

/** In place of what only the server has: a spinner, or the failure with the way out of it. */
export function FromServer({ of, hasFailed }: FromServerProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const isSignedOut = useSignedOutByServer();
  if (of.isRefreshing || !hasFailed || isSignedOut === undefined) return <LoadingState label={t('common.loading')} />;
  return isSignedOut ? (
    <EmptyState
      text={t('app.server.signInFirst')}
      action={<RaisedButton onClick={() => navigation.navigate('Login')}>{t('auth.login')}</RaisedButton>}
    />
  ) : (
    <EmptyState
      text={t('app.social.unreachable')}
      action={<RaisedButton onClick={of.reload}>{t('app.error.retry')}</RaisedButton>}
    />
  );
}

/** The failure in one line, over or under what the phone has. */
export function ServerFailureLine() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const isSignedOut = useSignedOutByServer();
  if (isSignedOut === undefined) return null;
  return (
    <StatusLine tone="warning">
      {isSignedOut ? (
        <>
          {t('app.server.signInFirst')}{' '}
          <LinkButton onClick={() => navigation.navigate('Login')}>{t('auth.login')}</LinkButton>
        </>
      ) : (
        t('app.social.unreachable')
      )}
    </StatusLine>
  );
}
