import { every, type Stop } from '../platform/clock.ts';
import { soundModule } from '../platform/modules/sound.ts';
import { isRecord } from '../platform/outsideData.ts';
import { storage } from '../platform/storage.ts';
import { stopVibration, vibrate } from '../platform/vibration.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';

export const SOUND_SETTINGS_KEY = 'pos_sound_settings';

/** As the settings screen stores them. A field that a stored record lacks is off. */
interface SoundSettings {
  enabled?: boolean;
  volume?: string;
  /** "alert", or "custom" for the ringtone. */
  sound?: string;
  vibration?: boolean;
  customRingtoneUri?: string;
}

const defaults: SoundSettings = { enabled: true, volume: 'high', sound: 'alert', vibration: true };

const volumeFactors: Readonly<Record<string, number>> = { low: 0.3, medium: 0.6, high: 1 };

/** How loud a volume of the settings plays, up to 1. */
export const loudnessOf = (volume = ''): number => volumeFactors[volume] ?? 1;

const alarmStart = [1000, 500, 1000];
const alarmRepeat = [800, 400, 800];
const shortAlert = [500, 200, 500];
const REPEAT_MS = 3000;

async function readSettings(): Promise<SoundSettings> {
  const settings = await storage.getJson(SOUND_SETTINGS_KEY);
  return isRecord(settings) ? settings : defaults;
}

function play({ sound, customRingtoneUri }: SoundSettings, volume: number): void {
  const module = soundModule.get();
  if (!module) console.warn('[OrderNotification] SoundModule not available');
  else if (sound === 'custom' && customRingtoneUri) module.playRingtone(customRingtoneUri, volume);
  else module.playAlert(volume);
}

const ring = (settings: SoundSettings, vibration: number[]): void => {
  if (settings.vibration) vibrate(vibration);
  if (settings.enabled) play(settings, loudnessOf(settings.volume));
};

let alarm: { repeat?: Stop } | undefined;

/** Rings at once and then again and again, until no order waits in the popup. */
export async function startAlertSound(): Promise<void> {
  stopAlertSound();
  const mine: { repeat?: Stop } = {};
  alarm = mine;
  const settings = await readSettings();
  if (alarm !== mine || !(settings.enabled || settings.vibration)) return;
  ring(settings, alarmStart);
  mine.repeat = every(REPEAT_MS, async () => {
    if (!useOrdersStore.getState().pendingOverlay) return stopAlertSound();
    const now = await readSettings();
    if (alarm === mine) ring(now, alarmRepeat);
  });
}

export function stopAlertSound(): void {
  alarm?.repeat?.();
  alarm = undefined;
  soundModule.get()?.stopSound();
  stopVibration();
}

/** Plays the sound that is set, once. */
export const playAlertSound = async (volume = 1): Promise<void> => play(await readSettings(), volume);

/** One short alert for a reservation, a message or the kitchen; it sounds whatever the alarm is set to. */
export async function playReservationAlert(): Promise<void> {
  vibrate(shortAlert);
  await playAlertSound();
}

/** Lets the settings screen hear a sound: a ringtone, or without one the sound that is set. */
export async function playPreviewSound(volume = 1, ringtone?: string): Promise<void> {
  if (!soundModule.get()) console.warn('[SoundPreview] SoundModule not available');
  else if (ringtone) soundModule.get()?.playRingtone(ringtone, volume);
  else await playAlertSound(volume);
}
