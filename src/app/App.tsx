import { type ComponentType, useEffect, useState } from 'react';
import { storage } from '../platform/storage.ts';
import { Button } from '../ui/Button.tsx';
import { Spinner } from '../ui/Spinner.tsx';
import { loadStoredThemeMode } from '../ui/theme.ts';
import { HostMissing } from './start/HostMissing.tsx';
import { StartAnimation } from './start/StartAnimation.tsx';
import { StartScreen } from './start/StartScreen.tsx';
import { STORED_LANGUAGE_KEY } from './start/startAnimationTagline.ts';
import { startTexts } from './start/startTexts.ts';

/**
 * Loads the main part of the register, once the stored theme is applied: parts of it copy colours when they load.
 */
export function App() {
  const [main, setMain] = useState<{ AppRoot: ComponentType }>();
  const [failure, setFailure] = useState<ReturnType<typeof startTexts>>();
  const [attempt, setAttempt] = useState(0);
  const [animated, setAnimated] = useState(true);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads anew
  useEffect(() => {
    let outdated = false;
    const load = async () => {
      await loadStoredThemeMode();
      return import('./AppRoot.tsx');
    };
    load().then(
      (loaded) => {
        if (!outdated) setMain(loaded);
      },
      async (error) => {
        console.error('[App] AppRoot load failed:', error);
        const language = await storage.get(STORED_LANGUAGE_KEY).catch(() => null);
        if (!outdated) setFailure(startTexts(language));
      },
    );
    return () => {
      outdated = true;
    };
  }, [attempt]);

  return (
    <>
      {main ? (
        <main.AppRoot />
      ) : failure ? (
        <StartScreen title={failure.loadFailed} text={failure.loadFailedHint}>
          <Button
            kind="primary"
            main
            onPress={() => {
              setFailure(undefined);
              setAttempt(attempt + 1);
            }}
          >
            {failure.tryAgain}
          </Button>
        </StartScreen>
      ) : (
        <StartScreen>
          <Spinner large />
        </StartScreen>
      )}
      <HostMissing />
      {animated && <StartAnimation onDone={() => setAnimated(false)} />}
    </>
  );
}
