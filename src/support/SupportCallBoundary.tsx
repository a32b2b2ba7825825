/*
 * Catches errors thrown while the support card is drawn and puts a plain card with a message and a
 * close key in its place. The error state is not reset here: closing makes the host remove the
 * boundary, and the next one starts without it.
 */
import { Component, type ReactNode } from 'react';
import { messageOf } from '../platform/errorMessage.ts';
import { UnavailableCard } from './card/UnavailableCard.tsx';

interface Props {
  onClose: () => void;
  children: ReactNode;
}

/** A failure of the support card leaves the register alone. The next card begins anew. */
export class SupportCallBoundary extends Component<Props, { hasError: boolean }> {
  override state = { hasError: false };

  static getDerivedStateFromError(): { hasError: boolean } {
    return { hasError: true };
  }

  override componentDidCatch(error: unknown): void {
    console.error('[tuvo] Anruf-Karte abgestürzt:', messageOf(error));
  }

  override render() {
    if (!this.state.hasError) return this.props.children;
    return <UnavailableCard textKey="tuvo_call_err_generic" onClose={this.props.onClose} />;
  }
}
