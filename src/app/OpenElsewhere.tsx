import { Button } from '../ui/Button.tsx';
import { StartScreen } from './start/StartScreen.tsx';

/** Another page has taken the register. Loading anew takes it back. */
export function OpenElsewhere() {
  return (
    <StartScreen
      title="Die Kasse ist in einem anderen Fenster offen"
      text="Hier geht es weiter, sobald Sie sie zurückholen."
    >
      <Button kind="primary" main onPress={() => location.reload()}>
        Kasse hierher holen
      </Button>
    </StartScreen>
  );
}
