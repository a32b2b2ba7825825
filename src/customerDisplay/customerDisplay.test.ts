/*
 * Takes one controller through its life: no module, a screen but no token, the page shown, shown
 * anew, taken down. The registered module records each address, so the test sees how often the
 * page was brought up and with what layout and language.
 */
import { afterEach, expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { customerDisplayModule } from '../platform/modules/customerDisplay.ts';
import { useAuthStore } from '../session/authStore.ts';
import { CustomerDisplayController } from './customerDisplay.ts';

afterEach(() => {
  customerDisplayModule.register(undefined);
  useLanguageStore.setState({ printLanguage: 'de' });
});

test('the display page comes up once there is a screen and a token', async ({ service }) => {
  const display = new CustomerDisplayController();
  expect([await display.start(), (await display.detect()).available]).toEqual([false, false]);

  const shown: string[] = [];
  let width = 1024;
  customerDisplayModule.register({
    detect: async () => ({ available: true, name: 'Kunde', width, height: 600 }),
    show: async (address) => void shown.push(address),
    dismiss: () => Promise.reject(new Error('stuck')),
  });
  // The controller has kept "no display" from the first detection, and start would go by that
  // without looking again.
  await display.detect();
  // Nobody is signed in yet: the token is asked for again later.
  expect([await display.start(), display.started]).toEqual([false, false]);
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  await display.idle();
  // The page is up already, so this shows nothing and one address remains.
  await display.update();
  const page = `${service.url}/display/${display.token}?mode=customer-display&layout=landscape&lang=`;
  expect(shown).toEqual([`${page}de`]);
  expect((await fetch(`${page}de`)).status).toBe(200);

  useLanguageStore.setState({ printLanguage: 'fr' });
  // Now narrower than its height of 600, hence portrait.
  width = 480;
  await display.detect();
  await display.start();
  expect(shown.at(-1)).toBe(`${page.replace('landscape', 'portrait')}fr`);
  // The module's dismiss rejects, yet the page counts as taken down.
  await display.dismiss();
  expect(display.started).toBe(false);
});
