import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Hint } from '../../ui/Hint.tsx';
import { useSettings } from '../settingsStore.ts';
import { TerminalState } from './TerminalState.tsx';

/** This terminal is set up in the owner panel; here stands what the service says of it. */
export function PostfinanceBlock() {
  const t = useLanguageStore((state) => state.t);
  const isConfigured = useSettings((state) => state.postFinanceConfigured);
  const terminalId = useSettings((state) => state.postFinanceTerminalId);
  if (!isConfigured) return <Hint text={t('postfinance_not_configured_hint')} />;
  return (
    <>
      <TerminalState label={t('postfinance_terminal_label')} text={`✓ ${terminalId || t('sumup_connected')}`} isGood />
      <Hint text={t('postfinance_settings_hint')} />
    </>
  );
}
