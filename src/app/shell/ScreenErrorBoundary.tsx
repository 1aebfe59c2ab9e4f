import { Component, type ReactNode } from 'react';
import { FailedView } from '../../ui/layout/PendingState.tsx';

/** A screen that fails takes neither the bar nor the other screens with it, and can be tried again. */
export class ScreenErrorBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  render() {
    if (!this.state.hasFailed) return this.props.children;
    return <FailedView onRetry={() => this.setState({ hasFailed: false })} />;
  }
}
