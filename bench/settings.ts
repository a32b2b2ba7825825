import { typePin } from '../journeys/shop.ts';
import { type Figure, ONE_FRAME } from './figure.ts';
import { openSlowPage, pressTime } from './slowPage.ts';

let slow: Awaited<ReturnType<typeof openSlowPage>>;

export const openSettings: Figure = {
  name: 'The settings, from the tap to the drawn screen, in a slow browser',
  prepare: async () => {
    slow = await openSlowPage();
    const { page } = slow;
    await page.goto('/');
    await page.getByRole('button', { name: 'Velnora', exact: true }).dispatchEvent('click');
    await page.getByRole('button', { name: 'Sandra Keller' }).click();
    await typePin(page, '1111');
    await page.getByRole('button', { name: 'Einstellungen' }).waitFor();
  },
  run: async () => {
    const { page } = slow;
    await page.getByRole('button', { name: 'Nachrichten' }).click();
    await page.getByRole('tab', { name: 'Allgemein' }).waitFor({ state: 'detached' });
    return pressTime(page, 'aside nav button:last-child');
  },
  runs: 10,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
