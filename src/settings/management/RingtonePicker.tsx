/*
 * Lists the device's ringtones in a dialog, each with one control to choose it and another to play
 * it. The list, the current choice and all handlers come from the settings store, and the dialog
 * keeps no state of its own.
 */
import { Play } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './SoundCard.module.css';

/** The device's ringtones, to be heard and chosen. */
export function RingtonePicker() {
  const t = useLanguageStore((state) => state.t);
  // A row is marked only if the sound is 'custom' and the address of the ringtone matches. The
  // address alone would not do: one kept from an earlier choice could mark a row while another
  // sound is set.
  const { sounds, deviceRingtones, chooseRingtone, playRingtone, closeRingtonePicker } = useSettings((state) => state);
  return (
    <Dialog
      title={t('device_sounds')}
      onClose={closeRingtonePicker}
      closesBeside
      footer={
        <Button main wide onPress={closeRingtonePicker}>
          {t('close')}
        </Button>
      }
    >
      <div className={style.tones}>
        {deviceRingtones.map((ringtone) => (
          <div key={ringtone.uri} className={style.tone}>
            <Choice
              mark="radio"
              label={ringtone.title}
              chosen={sounds.sound === 'custom' && sounds.customRingtoneUri === ringtone.uri}
              onPress={() => chooseRingtone(ringtone)}
            />
            <IconButton
              icon={Play}
              label={`${t('settings_sound_test')}: ${ringtone.title}`}
              onPress={() => playRingtone(ringtone)}
            />
          </div>
        ))}
      </div>
    </Dialog>
  );
}
