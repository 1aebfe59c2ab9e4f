import { Component, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import css from './MessageView.module.css';

/** A screen that fails takes neither the bar nor the other screens with it, and can be tried again. */
export class ScreenErrorBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  render() {
    if (!this.state.hasFailed) return this.props.children;
    return <FailedView onRetry={() => this.setState({ hasFailed: false })} />;
  }
}

function FailedView({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation();
  return (
    <main className={css.page}>
      <div className={css.card} role="alert">
        <h1 className={css.title}>{t('app.error.title')}</h1>
        <p className={css.body}>{t('app.error.body')}</p>
        <RaisedButton onClick={onRetry}>{t('app.error.retry')}</RaisedButton>
      </div>
    </main>
  );
}
