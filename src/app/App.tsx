import { type ComponentType, useEffect, useState } from 'react';
import { Button } from '../ui/Button.tsx';
import { Spinner } from '../ui/Spinner.tsx';
import { loadStoredThemeMode } from '../ui/theme.ts';
import { HostMissing } from './start/HostMissing.tsx';
import { StartAnimation } from './start/StartAnimation.tsx';
import { StartScreen } from './start/StartScreen.tsx';

/**
 * Loads the main part of the register, once the stored theme is applied: parts of it copy colours when they load. Its
 * texts are German, since the translations come with the main part.
 */
export function App() {
  const [main, setMain] = useState<{ AppRoot: ComponentType }>();
  const [failure, setFailure] = useState<string>();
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
      (error) => {
        if (outdated) return;
        console.error('[App] AppRoot load failed:', error);
        setFailure(error?.message || 'Startfehler');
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
        <StartScreen title="Die Kasse konnte nicht geladen werden" text={failure}>
          <Button
            kind="primary"
            main
            onPress={() => {
              setFailure(undefined);
              setAttempt(attempt + 1);
            }}
          >
            Erneut versuchen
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
