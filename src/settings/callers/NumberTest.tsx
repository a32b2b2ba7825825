/*
 * Lets a number be tried from the caller tab: the text is kept in the shared settings store, and
 * handleCallerTest trims it, looks it up and tells when that failed.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './SettingsCallerTab.module.css';

/** Shows the card for a number, as if somebody called with it. */
export function NumberTest() {
  const t = useLanguageStore((state) => state.t);
  const { callerTestNumber, callerTesting, setCallerTestNumber, handleCallerTest } = useSettings((state) => state);
  // Enter and the button share this call. Enter does not pass through the button's disabled state,
  // so handleCallerTest itself turns away blank numbers and a second run.
  const run = () => void handleCallerTest();
  return (
    <section className={style.whole}>
      <h3>{t('caller_test')}</h3>
      <div className={style.try}>
        <TextInput
          value={callerTestNumber}
          onChange={setCallerTestNumber}
          onEnter={run}
          keyboard="tel"
          label={t('caller_test')}
          placeholder={t('caller_test_placeholder')}
          ofPerson
        />
        <Button disabled={callerTesting || !callerTestNumber.trim()} onPress={run}>
          {callerTesting ? '…' : t('caller_test_run')}
        </Button>
      </div>
    </section>
  );
}
