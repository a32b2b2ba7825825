/*
 * Runs the theme's storing and loading through host functions created over a temporary folder.
 * Both tests share that folder and the mode and colours that the theme module keeps, so each
 * begins by applying the dark mode.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createHostFunctions } from '../../host/functions.ts';
import { hostEvents, useHostFunctions } from '../platform/host.ts';
import { storage } from '../platform/storage.ts';
import { applyThemeMode, colors, getThemeMode, loadStoredThemeMode, setThemeMode, theme } from './theme.ts';

let dataDir: string;
let host: ReturnType<typeof createHostFunctions>;
beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'register-'));
  host = createHostFunctions(dataDir, hostEvents);
  useHostFunctions(host.functions);
});
afterAll(async () => {
  await host.close();
  await rm(dataDir, { recursive: true });
});

// Only exactly `light` changes the mode: `Light` with a capital leaves the dark one in place.
test.each(['', 'Light', 'dark', 'light'])('the stored mode "%s" is applied at start', async (stored) => {
  applyThemeMode('dark');
  await storage.set('pos_theme_mode', stored);
  const mode = stored === 'light' ? 'light' : 'dark';
  expect(await loadStoredThemeMode()).toBe(mode);
  expect(theme.colors).toBe(colors);
  expect(colors.surface).toBe(mode === 'light' ? '#ffffff' : '#1a2029');
});

// Storing changes the mode but not the colours: `bg` is still the dark one while `getThemeMode`
// already answers `light`.
test('a chosen mode shows at the next start, and one that could not be stored is none', async () => {
  applyThemeMode('dark');
  await setThemeMode('light');
  expect([getThemeMode(), colors.bg]).toEqual(['light', '#0b0f14']);

  // From here reads and writes fail. The failed write leaves the mode at `light`, and the failed
  // read keeps what was applied just before.
  useHostFunctions({ ...host.functions, read: () => Promise.reject(), write: () => Promise.reject(new Error('full')) });
  await expect(setThemeMode('dark')).rejects.toThrow('full');
  expect(getThemeMode()).toBe('light');
  applyThemeMode('dark');
  expect(await loadStoredThemeMode()).toBe('dark');
});
