import { chromium, type Page } from '@playwright/test';
import { openShop } from '../journeys/openShop.ts';

const SLOWED_DOWN = 4;

/** A page for the built register and its shop, in a browser as slow as on a cheap tablet. */
export async function openSlowPage(stored?: Record<string, string>) {
  const shop = await openShop(stored);
  const browser = await chromium.launch(JSON.parse(process.env.BROWSER ?? '{}'));
  const page = await browser.newPage({
    baseURL: shop.url,
    viewport: { width: 1280, height: 800 },
    locale: 'de-CH',
    timezoneId: 'Europe/Zurich',
  });
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN });
  return {
    page,
    service: shop.service,
    close: async () => {
      await browser.close();
      await shop.close();
    },
  };
}

/**
 * The time from the page's opening until a tap on this button would reach it. The page looks itself, at each frame: one
 * that is asked from outside answers up to half a second late.
 */
export async function openingTime(page: Page, button: string): Promise<number> {
  await page.getByRole('button', { name: 'Velnora', exact: true }).dispatchEvent('click'); // the opening picture
  const reached = await page.waitForFunction((name) => {
    const wanted = [...document.querySelectorAll('button')].find(({ textContent }) => textContent.includes(name));
    const { x, y, width, height } = wanted?.getBoundingClientRect() ?? new DOMRect();
    return wanted?.contains(document.elementFromPoint(x + width / 2, y + height / 2)) && performance.now();
  }, button);
  return Number(await reached.jsonValue());
}

/** The time from a press on one of these buttons until the screen that follows is laid out. */
export const pressTime = (page: Page, buttons: string): Promise<number> =>
  page.evaluate(async (wanted) => {
    const found = document.querySelectorAll<HTMLElement>(wanted);
    await new Promise((next) => requestAnimationFrame(() => setTimeout(next)));
    const start = performance.now();
    found[Math.floor(Math.random() * found.length)]?.click();
    await null; // what React still had to do
    document.body.getBoundingClientRect();
    return performance.now() - start;
  }, buttons);

/** The time from a text in the focused search until what it finds is laid out. */
export const typingTime = (page: Page, words: string): Promise<number> =>
  page.evaluate(async (text) => {
    const field = document.activeElement as HTMLInputElement;
    await new Promise((next) => requestAnimationFrame(() => setTimeout(next)));
    const start = performance.now();
    document.execCommand('selectAll');
    document.execCommand('insertText', false, text);
    await null;
    document.body.getBoundingClientRect();
    if (field.value !== text) throw new Error('The search took no letters.');
    return performance.now() - start;
  }, words);
