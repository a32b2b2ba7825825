import { Button } from '../ui/Button.tsx';
import { StartScreen } from './start/StartScreen.tsx';
import { startTexts } from './start/startTexts.ts';

/** Another page has taken the register. Loading anew takes it back. */
export function OpenElsewhere({ language }: { language: string }) {
  const { openElsewhere, openElsewhereHint, takeBack } = startTexts(language);
  return (
    <StartScreen title={openElsewhere} text={openElsewhereHint}>
      <Button kind="primary" main onPress={() => location.reload()}>
        {takeBack}
      </Button>
    </StartScreen>
  );
}
