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
  await page.addInitScript(watchOpening, REACHED);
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

const REACHED = 'Reached after ';

/** Says when a tap on the button that the window is named after would reach it. It looks only when something has changed. */
function watchOpening(reached: string): void {
  const buttonThat = (is: (button: HTMLButtonElement) => boolean) => [...document.querySelectorAll('button')].find(is);
  const look = () => {
    buttonThat(({ ariaLabel }) => ariaLabel === 'Velnora')?.click(); // the opening picture
    const wanted = buttonThat(({ textContent }) => textContent.includes(window.name));
    if (!wanted) return;
    const { x, y, width, height } = wanted.getBoundingClientRect();
    if (!wanted.contains(document.elementFromPoint(x + width / 2, y + height / 2))) return;
    changes.disconnect();
    requestAnimationFrame(() => console.log(reached + performance.now()));
  };
  const changes = new MutationObserver(look);
  if (window.name) changes.observe(document, { childList: true, subtree: true });
}

/**
 * The time from the page's opening until a tap on this button would reach it. The page itself says when: whatever is asked
 * from outside keeps it from its work.
 */
export async function openingTime(page: Page, button: string): Promise<number> {
  await page.evaluate((name) => {
    window.name = name;
  }, button);
  const reached = page.waitForEvent('console', (message) => message.text().startsWith(REACHED));
  await page.reload({ waitUntil: 'commit' });
  return Number((await reached).text().slice(REACHED.length));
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
