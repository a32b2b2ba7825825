import { loudnessOf, playPreviewSound, SOUND_SETTINGS_KEY } from '../../orders/alertSound.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { type Ringtone, soundModule } from '../../platform/modules/sound.ts';
import { filledText, isRecord, textOf } from '../../platform/outsideData.ts';
import { storedMarker } from '../../platform/storedValues.ts';
import { vibrate } from '../../platform/vibration.ts';
import type { Slice } from '../slice.ts';

export const SOUND_CHOICES = ['alert', 'custom'] as const;
export const VOLUMES = ['low', 'medium', 'high'] as const;

/** How the alarm for incoming orders sounds on this device. */
export interface SoundSettings {
  enabled: boolean;
  volume: string;
  /** The built-in alarm, or a ringtone. */
  sound: (typeof SOUND_CHOICES)[number];
  vibration: boolean;
  customRingtoneUri: string;
  customRingtoneName: string;
}

export interface SoundChoices {
  sounds: SoundSettings;
  deviceRingtones: Ringtone[];
  ringtonePickerOpen: boolean;
  loadSounds: () => Promise<void>;
  saveSoundSettings: (patch: Partial<SoundSettings>) => void;
  /** Lets somebody choose one of the device's ringtones. */
  loadDeviceRingtones: () => Promise<void>;
  chooseRingtone: (ringtone: Ringtone) => void;
  closeRingtonePicker: () => void;
  playRingtone: (ringtone: Ringtone) => void;
  testSound: () => void;
}

const defaults: SoundSettings = {
  enabled: true,
  volume: 'high',
  sound: 'alert',
  vibration: true,
  customRingtoneUri: '',
  customRingtoneName: '',
};

const isOn = (stored: unknown): boolean => (stored ?? true) === true;

const stored = storedMarker<SoundSettings>(SOUND_SETTINGS_KEY, (record) =>
  isRecord(record)
    ? {
        enabled: isOn(record.enabled),
        volume: filledText(record.volume) ?? defaults.volume,
        sound: record.sound === 'custom' ? 'custom' : 'alert',
        vibration: isOn(record.vibration),
        customRingtoneUri: textOf(record.customRingtoneUri),
        customRingtoneName: textOf(record.customRingtoneName),
      }
    : undefined,
);

const TEST_VIBRATION = [500, 200, 500];

export const soundSettings: Slice<SoundChoices> = (set, get) => {
  /** What was changed before the record was read. */
  let changed: Partial<SoundSettings> = {};
  const loudness = () => loudnessOf(get().sounds.volume);
  return {
    sounds: defaults,
    deviceRingtones: [],
    ringtonePickerOpen: false,

    loadSounds: async () => {
      const sounds = (await stored.read().catch(() => null)) ?? defaults;
      set({ sounds: { ...sounds, ...changed } });
    },
    saveSoundSettings: (patch) => {
      changed = { ...changed, ...patch };
      set({ sounds: { ...get().sounds, ...patch } });
      void stored.change((sounds) => ({ ...(sounds ?? defaults), ...patch }));
    },

    loadDeviceRingtones: async () => {
      try {
        const deviceRingtones = (await soundModule.get()?.getDeviceRingtones?.()) ?? [];
        set({ deviceRingtones, ringtonePickerOpen: true });
      } catch (error) {
        console.warn('Failed to load ringtones:', messageOf(error));
      }
    },
    chooseRingtone: (ringtone) => {
      const { saveSoundSettings, closeRingtonePicker, playRingtone } = get();
      saveSoundSettings({ sound: 'custom', customRingtoneUri: ringtone.uri, customRingtoneName: ringtone.title });
      closeRingtonePicker();
      playRingtone(ringtone);
    },
    closeRingtonePicker: () => set({ ringtonePickerOpen: false }),
    playRingtone: ({ uri }) => void playPreviewSound(loudness(), uri),
    testSound: () => {
      console.info('[SoundTest] Button pressed!');
      vibrate(TEST_VIBRATION);
      void playPreviewSound(loudness());
    },
  };
};
