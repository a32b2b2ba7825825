/*
 * Shows the address and port of the Worldline terminal, with the save button, beside a way into
 * the test console. The fields edit the shared settings store; the console is a dialog that the
 * same store opens by name.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './Connections.module.css';
import { SaveTerminals } from './SaveTerminals.tsx';
import { TerminalField } from './TerminalField.tsx';

export function WorldlineBlock() {
  const t = useLanguageStore((state) => state.t);
  return (
    <div className={style.halves}>
      <div className={style.fields}>
        <TerminalField
          label={t('card_provider_terminal_ip')}
          name="worldlineIp"
          placeholder={t('example', { value: '192.168.1.50' })}
          keyboard="decimal"
        />
        <TerminalField
          label={t('card_provider_terminal_port')}
          name="worldlinePort"
          placeholder="7784"
          keyboard="numeric"
        />
        <SaveTerminals />
        <Hint text={t('card_provider_local_hint')} />
      </div>
      <TerminalTest />
    </div>
  );
}

/** Leads to the test console. */
function TerminalTest() {
  const t = useLanguageStore((state) => state.t);
  // Goes by the provider in use, not by the tab on show: with NEXI active this block can be open
  // and still offer no test. 'ASK' counts too, since Worldline may then be picked at a payment.
  const isOffered = useSettings(({ activeCardProvider }) => ['WORLDLINE', 'ASK'].includes(activeCardProvider));
  const openDialog = useSettings((state) => state.openDialog);
  if (!isOffered) return null;
  return (
    <div className={style.fields}>
      <h3>{t('settings_tim_test_title')}</h3>
      <Hint text={t('settings_tim_test_desc')} />
      <Button onPress={() => openDialog('timTestOpen')}>{t('settings_tim_open')}</Button>
    </div>
  );
}
