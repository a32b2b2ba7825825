import { Play, Volume2 } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { useSettings } from '../settingsStore.ts';
import { RingtonePicker } from './RingtonePicker.tsx';
import style from './SoundCard.module.css';
import { VOLUMES } from './soundSettings.ts';

/** How incoming orders are heard. */
export function SoundCard() {
  const t = useLanguageStore((state) => state.t);
  const { sounds, saveSoundSettings, testSound, ringtonePickerOpen } = useSettings((state) => state);
  return (
    <Card title={t('settings_tab_sound')} icon={Volume2}>
      <div className={style.switches}>
        <Switch
          label={t('sound_enabled')}
          checked={sounds.enabled}
          onChange={(enabled) => saveSoundSettings({ enabled })}
        />
        <Switch
          label={t('vibration_enabled')}
          checked={sounds.vibration}
          onChange={(vibration) => saveSoundSettings({ vibration })}
        />
      </div>
      <Field label={t('sound_volume')}>
        <Segments
          items={VOLUMES.map((key) => ({ key: key as string, label: t(`settings_sound_${key}`) }))}
          value={sounds.volume}
          onChange={(volume) => saveSoundSettings({ volume })}
        />
      </Field>
      <Field label={t('sound_select')}>
        <SoundChoice />
      </Field>
      <Button icon={Volume2} onPress={testSound}>
        {t('settings_sound_test')}
      </Button>
      {ringtonePickerOpen && <RingtonePicker />}
    </Card>
  );
}

function SoundChoice() {
  const t = useLanguageStore((state) => state.t);
  const { sounds, saveSoundSettings, testSound, loadDeviceRingtones } = useSettings((state) => state);
  const { sound, customRingtoneName: name } = sounds;
  return (
    <div className={style.tones}>
      <div className={style.tone}>
        <Choice
          mark="radio"
          label={t('settings_sound_standard')}
          chosen={sound === 'alert'}
          onPress={() => saveSoundSettings({ sound: 'alert' })}
        />
        <IconButton icon={Play} label={t('settings_sound_test')} onPress={testSound} />
      </div>
      <Choice
        mark="radio"
        label={`${t('settings_sound_device')}${name && ` (${name})`}`}
        chosen={sound === 'custom'}
        onPress={() => void loadDeviceRingtones()}
      />
    </div>
  );
}
