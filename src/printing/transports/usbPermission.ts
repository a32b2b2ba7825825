import { now as clockNow, sleep as clockSleep } from '../../platform/clock.ts';

export const USB_PERMISSION_TIMEOUT_MS = 30000;
export const USB_PERMISSION_INTERVAL_MS = 400;

const waits = new Map<string, Promise<boolean>>();

/** The running wait for this device. */
export const pendingUsbPermission = (key: string): Promise<boolean> | undefined => waits.get(key);

export const resetUsbPermissionWaits = (): void => waits.clear();

/** Asks again and again until the user has allowed the device or the time is over. One wait a device. */
export function waitForUsbPermission(
  key: string,
  check: () => Promise<boolean>,
  {
    timeoutMs = USB_PERMISSION_TIMEOUT_MS,
    intervalMs = USB_PERMISSION_INTERVAL_MS,
    sleep = clockSleep,
    now = clockNow,
  } = {},
): Promise<boolean> {
  const running = waits.get(key);
  if (running) return running;
  const poll = async (): Promise<boolean> => {
    const end = now() + timeoutMs;
    for (;;) {
      if ((await check().catch(() => false)) === true) return true;
      if (now() >= end) return false;
      await sleep(intervalMs);
    }
  };
  const wait = poll().finally(() => {
    if (waits.get(key) === wait) waits.delete(key);
  });
  waits.set(key, wait);
  return wait;
}
