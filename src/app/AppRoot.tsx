import { useEffect, useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { after } from '../platform/clock.ts';
import { useAuthStore } from '../session/authStore.ts';
import { LoginScreen } from '../session/LoginScreen.tsx';
import { Notices } from '../ui/dialogs/Notices.tsx';
import { Spinner } from '../ui/Spinner.tsx';
import style from './AppRoot.module.css';
import { ErrorBoundary } from './ErrorBoundary.tsx';
import { MainApp } from './MainApp.tsx';
import { StartScreen } from './start/StartScreen.tsx';
import { startRegister } from './wiring.ts';

/** The root of the main part; it lives until the page closes. */
export function AppRoot() {
  const { isLoading, isLoggedIn } = useAuthStore();
  const [isReady, setReady] = useState(false);
  const language = useLanguageStore((state) => state.language);
  const textsReady = useLanguageStore((state) => state.ready);

  useEffect(startRegister, []);
  // What the first screen shows is asked for before it is drawn.
  useEffect(() => (isLoading || !textsReady ? undefined : after(0, () => setReady(true))), [isLoading, textsReady]);
  useEffect(() => {
    document.documentElement.lang = language; // words are hyphenated by it
  }, [language]);

  return (
    <>
      {!isReady ? (
        <StartScreen>
          <Spinner large />
        </StartScreen>
      ) : (
        <ErrorBoundary>
          <div className={style.frame}>{isLoggedIn ? <MainApp /> : <LoginScreen />}</div>
        </ErrorBoundary>
      )}
      <Notices />
    </>
  );
}
