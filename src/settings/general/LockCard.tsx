/*
 * Sets the screensaver of this device and the inactivity lock, which are saved in two different
 * ways. Screensaver changes go through changeDevice as they are made. The lock belongs to the
 * receipt settings: its switch and its seconds are edited in the settings store, and
 * handleReceiptSave is called only by the button. Until those settings are loaded, both the switch
 * and the button are disabled.
 */
import { Lock } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { Hint } from '../../ui/Hint.tsx';
import { ReadAgain } from '../ReadAgain.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './SettingsGeneralTab.module.css';

/** What the register does while nobody touches it. */
export function LockCard() {
  const t = useLanguageStore((state) => state.t);
  // The delay is kept as text so that the field can be empty while somebody types. Letters and
  // signs are dropped on the way in: "1m5" becomes "15".
  const { screensaverEnabled, screensaverDelay, changeDevice } = useSettings((state) => state);
  return (
    <Card title={t('sub_screen_lock')} icon={Lock}>
      <div>
        <Switch
          label={t('screensaver_toggle')}
          checked={screensaverEnabled}
          onChange={(on) => changeDevice({ screensaverEnabled: on })}
        />
        <Hint text={t('screensaver_toggle_hint')} />
      </div>
      <Field label={t('screensaver_delay_label')}>
        <TextInput
          value={screensaverDelay}
          placeholder="60"
          keyboard="numeric"
          onChange={(text) => changeDevice({ screensaverDelay: text.replace(/\D/g, '') })}
        />
      </Field>
      <InactivityLock />
    </Card>
  );
}

/** Holds for the whole location, and is saved with its receipt settings. */
function InactivityLock() {
  const t = useLanguageStore((state) => state.t);
  const { receiptState, receiptSettings, receiptSaving, fetchReceiptSettings, handleReceiptSave } = useSettings(
    (state) => state,
  );
  // The switch has a state of its own and is not derived from the seconds. Clearing the field
  // makes them 0 but leaves autolockOn true, so the field does not vanish while a new number is
  // typed. A 0 shows as an empty field.
  const { autolockOn, handleAutolockToggle, editAutolock } = useSettings((state) => state);
  // Covers a read under way as well as a failed one; only the failed one also offers to read
  // again.
  const isUnread = receiptState !== 'loaded';
  return (
    <div className={style.autolock}>
      {receiptState === 'failed' && <ReadAgain read={fetchReceiptSettings} />}
      <Switch
        label={t('settings_autolock_toggle')}
        checked={autolockOn}
        disabled={isUnread}
        onChange={handleAutolockToggle}
      />
      {autolockOn && (
        <Field label={t('autolock_label')}>
          <TextInput
            value={String(receiptSettings.inactivityLockSec || '')}
            placeholder="0"
            keyboard="numeric"
            onChange={editAutolock}
          />
        </Field>
      )}
      <Hint text={t('autolock_hint')} />
      <Button busy={receiptSaving} disabled={isUnread} onPress={() => void handleReceiptSave()}>
        {t('save')}
      </Button>
    </div>
  );
}
