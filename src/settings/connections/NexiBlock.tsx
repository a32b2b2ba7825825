/*
 * Lays out what a Nexi terminal needs: its connection fields, a row of service calls with their
 * answer, and tools for the log. The fields work on the terminal settings in the store, which
 * OwnWorkstationId watches to warn about a shared id. Service calls go through the store, which
 * holds their busy flag and result, while the log tools are called directly and receive what they
 * need as arguments.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { NEXI_DEFAULT_WORKSTATION_ID, proposedWorkstationId } from '../../terminals/nexi/nexiConfig.ts';
import { Button } from '../../ui/Button.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './Connections.module.css';
import { NEXI_SERVICES } from './nexiAnswers.ts';
import { exportNexiLog, removeNexiLog, sendNexiLog } from './nexiLogTools.ts';
import { SaveTerminals } from './SaveTerminals.tsx';
import { TerminalField } from './TerminalField.tsx';

export function NexiBlock() {
  const t = useLanguageStore((state) => state.t);
  return (
    <>
      <div className={style.halves}>
        <div className={style.fields}>
          <TerminalField
            label={t('card_provider_terminal_ip')}
            name="terminalIp"
            placeholder={t('example', { value: '192.168.1.60' })}
            keyboard="decimal"
          />
          <TerminalField label={t('nexi_pay_port')} name="terminalPort" placeholder="4100" keyboard="numeric" />
          <TerminalField label={t('nexi_listen_port')} name="listenPort" placeholder="4102" keyboard="numeric" />
          <TerminalField
            label={t('nexi_workstation_id')}
            name="workstationId"
            placeholder={proposedWorkstationId()}
            keyboard="url"
          />
          <OwnWorkstationId />
          <SaveTerminals />
          <Hint text={t('nexi_settings_hint')} />
        </div>
        <NexiServices />
      </div>
      <NexiLogTools />
    </>
  );
}

/** Registers that share a terminal would take each other's payments for their own. */
function OwnWorkstationId() {
  const t = useLanguageStore((state) => state.t);
  // Compared without outer spaces, so the default id with a space after it still counts as shared.
  // The check follows the field as it is typed, before anything is saved.
  const isShared = useSettings(({ terminals }) => terminals.workstationId.trim() === NEXI_DEFAULT_WORKSTATION_ID);
  const editTerminals = useSettings((state) => state.editTerminals);
  if (!isShared) return null;
  // The same proposal stands as the placeholder of the field above. A placeholder is not a value,
  // though, so the button is what puts the id into the settings.
  const workstationId = proposedWorkstationId();
  return (
    <>
      <Hint text={t('nexi_workstation_shared')} />
      <Button onPress={() => editTerminals({ workstationId })}>
        {t('nexi_workstation_own', { id: workstationId })}
      </Button>
    </>
  );
}

function NexiServices() {
  const t = useLanguageStore((state) => state.t);
  // One flag for all services: while one runs, every button in the row is disabled, so a second
  // call cannot be started from here.
  const nexiBusy = useSettings((state) => state.nexiBusy);
  // Drawn only when there is text. The output element is a live region, so screen readers can
  // announce an answer that arrives after the press.
  const nexiResult = useSettings((state) => state.nexiResult);
  const runNexiService = useSettings((state) => state.runNexiService);
  return (
    <div className={style.fields}>
      <div className={style.services}>
        {NEXI_SERVICES.map((service) => (
          <Button key={service} disabled={nexiBusy} onPress={() => void runNexiService(service)}>
            {t(`nexi_test_${service}`)}
          </Button>
        ))}
      </div>
      {nexiResult && <output className={style.answer}>{nexiResult}</output>}
    </div>
  );
}

/**
 * Sending uses the address as it stands in the field at that moment. Both exports share one
 * function, and the flag true asks for the short one; neither they nor the removal depend on the
 * address.
 */
function NexiLogTools() {
  const t = useLanguageStore((state) => state.t);
  const address = useSettings((state) => state.nexiSupportHost);
  const setNexiSupportHost = useSettings((state) => state.setNexiSupportHost);
  return (
    <div className={style.log}>
      <Field label={t('nexi_support_host')}>
        <TextInput
          value={address}
          placeholder={t('example', { value: '192.168.1.170:9999' })}
          keyboard="url"
          onChange={setNexiSupportHost}
        />
      </Field>
      <WorkButton work={() => sendNexiLog(address)}>{t('nexi_log_send_tcp')}</WorkButton>
      <WorkButton work={() => exportNexiLog(true)}>{t('nexi_log_export_short')}</WorkButton>
      <WorkButton work={() => exportNexiLog()}>{t('nexi_log_export')}</WorkButton>
      <WorkButton kind="remove" work={removeNexiLog}>
        {t('nexi_log_clear')}
      </WorkButton>
    </div>
  );
}
