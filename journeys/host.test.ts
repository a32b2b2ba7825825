/*
 * Checks what the register's host allows and how the page stays connected to it. A small server on
 * a free port plays a foreign site in the same browser, which may neither read, write, connect nor
 * take the register over. The other tests look at the marks that stop translation and at the
 * reconnection after a restart of the host.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { expect, type WebSocket } from '@playwright/test';
import { test } from './shop.ts';

test('no other page in the same browser can use the register', async ({ page, context, shop }) => {
  // The wait is set up before the page loads, since the event could otherwise pass unnoticed.
  const opened = page.waitForEvent('websocket');
  await page.goto('/');
  await opened;

  const site = createServer((_, answer) => answer.writeHead(200, { 'content-type': 'text/html' }).end('<p>Other'));
  site.listen(0, '127.0.0.1');
  await once(site, 'listening');
  const { port } = site.address() as { port: number };
  const asked = shop.service.shop.requests.length;
  // Both names lead to the same server but are different origins to the browser, and each differs
  // from the register's.
  for (const origin of [`http://127.0.0.1:${port}`, `http://localhost:${port}`]) {
    const other = await context.newPage();
    await other.goto(origin);
    // This function runs inside the foreign page and sees nothing of the test's variables, so the
    // address is handed in as an argument.
    const reached = await other.evaluate(async (url) => {
      // With 'no-cors' the browser sends the request without a preflight and hides the result: the
      // answer is 'opaque' whether it was accepted or refused. The service's request list at the
      // end has to show that no order got through.
      const write = { method: 'POST', body: '{}', mode: 'no-cors' } as const;
      const socket = new WebSocket(`${url.replace('http', 'ws')}/host?page=other`);
      // The first event settles the promise: a refused connection closes without ever opening and
      // gives false.
      const connection = new Promise((resolve) => {
        socket.onopen = () => resolve(true);
        socket.onclose = () => resolve(false);
      });
      return {
        read: await fetch(`${url}/service/pos/staff`).then(
          () => true,
          () => false,
        ),
        write: (await fetch(`${url}/service/pos/orders`, write)).type,
        connection: await connection,
      };
    }, shop.url);
    expect(reached).toEqual({ read: false, write: 'opaque', connection: false });

    // Nor can it take the register over by opening it; a person can.
    await other.goto(origin);
    // The navigation starts from the foreign page. The register then shows a link to click instead
    // of opening at once, and the first page keeps its place.
    await other.evaluate((url) => location.assign(url), shop.url);
    await expect(other.getByRole('link', { name: 'Kasse öffnen' })).toBeVisible();
    await other.close();
  }
  expect(shop.service.shop.requests.slice(asked).filter(({ url }) => url === '/pos/orders')).toEqual([]);
  await expect(page.getByText('Die Kasse ist in einem anderen Fenster offen')).toBeHidden();
  site.close();
});

test('the browser translates no page of the register: it would write over what React has drawn', async ({ page }) => {
  for (const path of ['/', '/gallery.html', '/service/pos/menu']) {
    await page.goto(path);
    expect(await page.evaluate(() => document.documentElement.translate)).toBe(false);
    await expect(page.locator('meta[name=google][content=notranslate]')).toHaveCount(1);
  }
});

test('timers keep time while the browser delays those of a hidden page', async ({ page, shop }) => {
  const isHost = (socket: WebSocket) => socket.url().includes('/host');
  const opened = page.waitForEvent('websocket', isHost);
  await page.goto('/');
  await opened;
  await page.evaluate(() => {
    const onTime = window.setTimeout;
    // Adds a minute to each timer that the page starts from now on, as a browser may do with a
    // hidden page. A reconnection that relied on `window.setTimeout` would miss the limit of five
    // seconds below.
    Object.assign(window, { setTimeout: (run: () => void, ms = 0) => onTime(run, ms + 60_000) });
  });
  const again = page.waitForEvent('websocket', { predicate: isHost, timeout: 5000 });
  await shop.restartHost();
  await again;
});
