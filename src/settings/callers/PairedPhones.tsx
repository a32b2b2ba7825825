/*
 * Lists the devices that report calls and shows a fresh pairing code in a dialog. What is drawn
 * comes from the settings store: openCallerSettings loads the list, the pair button leads to a
 * pairingCode, and that value alone decides whether the dialog is open. Each row hands its device
 * back to the store for removal, which asks before it deletes.
 */
import { Phone, Smartphone } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { QrCode } from '../../ui/QrCode.tsx';
import { useSettings } from '../settingsStore.ts';
import type { CallerDevice } from './callerSettings.ts';
import style from './SettingsCallerTab.module.css';

const QR_SIZE = 140;

/** Phones and bridges that tell the service who calls, and how one more is let in. */
export function PairedPhones() {
  const t = useLanguageStore((state) => state.t);
  // pairing covers only the time of the request, while pairingCode outlives it, so the dialog
  // stays open until closePairing sets the code back to null.
  const { callerDevices, pairing, pairingCode, handleCallerPair, closePairing } = useSettings((state) => state);
  return (
    <section className={style.whole}>
      <div className={style.pair}>
        <p className={style.hint}>{t('caller_settings_desc')}</p>
        <Button disabled={pairing} onPress={() => void handleCallerPair()}>
          {pairing ? '…' : t('caller_pair_device')}
        </Button>
      </div>
      <div>
        <h3>{t('caller_devices_title')}</h3>
        {callerDevices.length === 0 && <p className={style.hint}>{t('caller_devices_empty')}</p>}
        {callerDevices.map((device) => (
          <Device key={device.id} device={device} />
        ))}
      </div>
      {pairingCode !== null && (
        <Dialog
          title={t('caller_pair_device')}
          onClose={closePairing}
          footer={
            <Button main wide onPress={closePairing}>
              {t('close')}
            </Button>
          }
        >
          <div className={style.code}>
            <QrCode value={pairingCode} size={QR_SIZE} />
            <div>
              <strong>{pairingCode}</strong>
              <p>{t('caller_pair_hint')}</p>
              <p className={style.hint}>{t('caller_pair_universal_hint')}</p>
            </div>
          </div>
        </Dialog>
      )}
    </section>
  );
}

/**
 * The time may be empty or unreadable: new Date('') holds NaN, which gives a dash rather than the
 * words "Invalid Date". Readable times use the Swiss German format whatever language is chosen.
 */
function seenAt(time: string): string {
  const at = new Date(time);
  return Number.isNaN(at.getTime()) ? '—' : at.toLocaleString('de-CH');
}

function Device({ device }: { device: CallerDevice }) {
  const t = useLanguageStore((state) => state.t);
  const remove = useSettings((state) => state.handleCallerDeviceRemove);
  const { id, name, source, lastSeenAt } = device;
  // Only 'bridge' gets the desk phone; every other source, an empty one included, is drawn as a
  // smartphone.
  const Icon = source === 'bridge' ? Phone : Smartphone;
  return (
    <div className={style.device}>
      <Icon />
      <p>
        <b>{name || source || id}</b>
        <span className={style.hint}>
          {t('caller_device_last_seen')}: {seenAt(lastSeenAt)}
        </span>
      </p>
      <Button
        kind="remove"
        label={`${t('caller_device_remove')}: ${name || source || id}`}
        onPress={() => remove(device)}
      >
        {t('caller_device_remove')}
      </Button>
    </div>
  );
}
