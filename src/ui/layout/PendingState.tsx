import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { EmptyState } from './EmptyState.tsx';
import { LoadingState } from './LoadingState.tsx';
import css from './MessageView.module.css';

interface PendingStateProps {
  /** What `useScreenData` returns. */
  of: { error: unknown; reload: () => unknown };
  /** Stands for a whole screen instead of a card's content. */
  page?: boolean;
}

/** In place of data that is not there: a spinner, or the failure with a retry. */
export function PendingState({ of: { error, reload }, page = false }: PendingStateProps) {
  const { t } = useTranslation();
  if (error === undefined) return <LoadingState page={page} label={t('common.loading')} />;
  if (page) return <FailedView onRetry={reload} />;
  const retry = (
    <RaisedButton look="soft" tone="light" onClick={reload}>
      {t('app.error.retry')}
    </RaisedButton>
  );
  return <EmptyState picture="⚠️" text={t('app.error.body')} action={retry} />;
}

export function FailedView({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <MessageView title={t('app.error.title')} body={t('app.error.body')}>
      <RaisedButton onClick={onRetry}>{t('app.error.retry')}</RaisedButton>
    </MessageView>
  );
}

/** In place of a whole screen: why it is not there, and below that a way on. */
export function MessageView({ title, body, children }: { title: string; body: string; children: ReactNode }) {
  return (
    <main className={css.page}>
      <div className={css.card} role="alert">
        <h1 className={css.title}>{title}</h1>
        <p className={css.body}>{body}</p>
        {children}
      </div>
    </main>
  );
}
