import { afterEach, beforeEach, expect, vi } from 'vitest';
import { type HeldTimer, holdTimers } from '../../fixtures/heldTimers.ts';
import { test } from '../../fixtures/shop.ts';
import { setClock } from '../platform/clock.ts';
import { soundModule } from '../platform/modules/sound.ts';
import { storage } from '../platform/storage.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';
import { playReservationAlert, startAlertSound, stopAlertSound } from './alertSound.ts';

const sounds: unknown[] = [];
let timers: Set<HeldTimer>;

beforeEach(() => {
  soundModule.register({
    playAlert: (volume) => sounds.push(volume),
    playRingtone: (address, volume) => sounds.push([address, volume]),
    stopSound: () => {},
  });
  timers = holdTimers();
});
afterEach(() => {
  stopAlertSound();
  setClock();
  useOrdersStore.getState().dismissOverlay();
  sounds.length = 0;
});

function threeSecondsPass() {
  for (const { run } of [...timers]) run();
}

const set = (settings: object) => storage.set('pos_sound_settings', JSON.stringify(settings));

test('the alarm rings, as loud as set at the time, until no order waits', async ({ service: _service }) => {
  useOrdersStore.getState().showOverlay({ id: '1' });
  await Promise.all([startAlertSound(), startAlertSound()]);
  expect([sounds, timers.size]).toEqual([[1], 1]);
  await set({ enabled: true, volume: 'medium', sound: 'custom', customRingtoneUri: 'bell' });
  threeSecondsPass();
  await vi.waitFor(() => expect(sounds).toEqual([1, ['bell', 0.6]]));
  useOrdersStore.getState().dismissOverlay();
  threeSecondsPass();
  expect(timers.size).toBe(0);
});

test('an alarm that is stopped while it begins stays silent', async ({ service: _service }) => {
  const starting = startAlertSound();
  stopAlertSound();
  await starting;
  expect([sounds, timers.size]).toEqual([[], 0]);
});

test('switched off, only the short alert sounds', async ({ service: _service }) => {
  await set({ enabled: false, volume: 'low' });
  await startAlertSound();
  expect([sounds, timers.size]).toEqual([[], 0]);
  await playReservationAlert();
  expect(sounds).toEqual([1]);
});
