import { chromium } from '@playwright/test';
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
