/*
 * Reads the screensaver settings from the device's storage and falls back to defaults where they
 * are missing, unusable or unreadable.
 */
import { storage } from '../../platform/storage.ts';

export const SCREENSAVER_ENABLED_KEY = 'pos_screensaver_enabled';
export const SCREENSAVER_DELAY_KEY = 'pos_screensaver_delay_sec';
export const SCREENSAVER_DEFAULT_DELAY = 60;

const SHORTEST_DELAY = 5;

export interface ScreensaverConfig {
  enabled: boolean;
  delaySec: number;
}

export const DEFAULT_CONFIG: ScreensaverConfig = { enabled: true, delaySec: SCREENSAVER_DEFAULT_DELAY };

/** Whether and when this device's locked screen rests. */
export async function getScreensaverConfig(): Promise<ScreensaverConfig> {
  try {
    const [enabled, delay] = await Promise.all([
      storage.get(SCREENSAVER_ENABLED_KEY),
      storage.get(SCREENSAVER_DELAY_KEY),
    ]);
    // Missing or non-numeric text gives NaN, which fails the comparison below just as 3 does, so
    // both end at 60.
    const delaySec = Number.parseInt(delay ?? '', 10);
    return {
      enabled: enabled === null || enabled === 'true',
      delaySec: delaySec >= SHORTEST_DELAY ? delaySec : SCREENSAVER_DEFAULT_DELAY,
    };
  } catch {
    // When storage fails, the screensaver stays on with the default delay.
    return DEFAULT_CONFIG;
  }
}
