import { Component, type ReactNode } from 'react';
import { after, type Stop } from '../platform/clock.ts';

const AGAIN_MS = 60_000;

interface Props {
  children: ReactNode;
  /** Takes away what could not be drawn, and tells staff what they do not see. */
  onFailed?: () => void;
}

/**
 * Around what nobody has opened. When it cannot be drawn it is left out for a while: else it would come back with every
 * new view, and nobody could use the register any more.
 */
export class OpensByItself extends Component<Props, { hasFailed: boolean }> {
  override state = { hasFailed: false };
  private stopWaiting: Stop = () => {};

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(error: unknown): void {
    console.error('[Kasse] Nicht angezeigt:', error);
    this.stopWaiting = after(AGAIN_MS, () => this.setState({ hasFailed: false }));
    this.props.onFailed?.();
  }

  override componentWillUnmount(): void {
    this.stopWaiting();
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}
