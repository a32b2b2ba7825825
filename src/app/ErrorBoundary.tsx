import { Component, type ErrorInfo, Fragment, type ReactNode } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { now } from '../platform/clock.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { Button } from '../ui/Button.tsx';
import style from './ErrorBoundary.module.css';

interface State {
  hasError: boolean;
  errorMessage: string;
  resetKey: number;
}

const AGAIN_MS = 60_000;
let lastCrash = Number.NEGATIVE_INFINITY;

/**
 * Keeps a failure in one view from taking the register down. Its button builds the views anew and touches no store. When
 * that brings the failure back, what causes it is in a store: then the page is loaded anew.
 */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { hasError: false, errorMessage: '', resetKey: 0 };

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { hasError: true, errorMessage: messageOf(error) };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    console.error('[ErrorBoundary] render crash:', error, componentStack);
    const isBack = now() - lastCrash < AGAIN_MS;
    lastCrash = now();
    if (isBack) location.reload();
  }

  handleRestart = (): void => {
    this.setState(({ resetKey }) => ({ hasError: false, errorMessage: '', resetKey: resetKey + 1 }));
  };

  override render() {
    const { hasError, errorMessage, resetKey } = this.state;
    if (!hasError) return <Fragment key={resetKey}>{this.props.children}</Fragment>;
    const { t } = useLanguageStore.getState();
    return (
      <main className={style.crash} role="alert">
        <span className={style.sign} aria-hidden>
          !
        </span>
        <h1>{t('error_boundary_title')}</h1>
        <p>{t('error_boundary_message')}</p>
        {errorMessage && <p className={style.detail}>{errorMessage}</p>}
        <Button kind="primary" main onPress={this.handleRestart}>
          {t('error_boundary_restart')}
        </Button>
      </main>
    );
  }
}
