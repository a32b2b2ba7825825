/*
 * Plays a morning at one register in a single long run, from sign-in through a break, a change of
 * staff and an incoming order to a lost connection. The browser storage is filled beforehand with
 * a booking that was refused earlier, and the shop object shows what really reached the service.
 * The order of the steps matters: the break has to end with the takeover, and the service is made
 * unreachable only after the booking has been sent again.
 */
import { expect } from '@playwright/test';
import { orderArrives } from '../demo/arrivals.ts';
import { test, typePin } from './shop.ts';

// One stored booking that failed with status 423 is what makes the strip below count "1
// Buchung(en)".
test.use({
  stored: {
    pos_sidebar_collapsed: '0', // it tells who works here, on small screens too
    pos_offline_failed_v1: JSON.stringify([
      {
        id: 'refused-opening',
        method: 'POST',
        url: '/pos/hardware/drawer-opened',
        data: { reason: 'Wechselgeld' },
        createdAt: 1767250000000,
        attempts: 1,
        failedAt: 1767250060000,
        failure: { status: 423, lockReason: 'DAY_CLOSE' },
        resendAttempts: 0,
      },
    ]),
  },
});

test('a morning at the register: an order comes in and rings, somebody takes over, a refused booking is sent again, the line drops', {
  tag: '@sizes',
}, async ({
  page,
  shop: {
    service: { shop },
  },
}) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');

  await page.getByRole('button', { name: 'PAUSE' }).click();
  await page.getByRole('button', { name: /^Kurze Pause/ }).click();
  const onBreak = page.getByRole('region', { name: 'Pause aktiv' });
  await expect(onBreak).toBeVisible();
  const covered = page.getByRole('button', { name: /^Espresso/ });
  // A button under the break screen must refuse focus, or the keyboard could still sell during the
  // break.
  await covered.focus();
  await expect(covered).not.toBeFocused();
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  const lock = page.getByRole('dialog', { name: 'Kasse ist gesperrt' });
  await lock.getByRole('button', { name: 'Aylin Demir' }).click();
  await typePin(page, '1234');
  await expect(lock.getByText('PIN ungültig')).toBeVisible();
  await typePin(page, '3333');
  await expect(lock).toBeHidden();
  await expect(page.getByText('Aylin Demir')).toBeVisible();
  await expect(onBreak).toBeHidden();

  // A test can't hear the ring, so starting an oscillator leaves a mark on the html element and
  // then runs as usual. This has to be in place before the order arrives.
  await page.evaluate(() => {
    const { start } = OscillatorNode.prototype;
    OscillatorNode.prototype.start = function (when) {
      document.documentElement.dataset.rings = 'yes';
      start.call(this, when);
    };
  });
  const { orderNumber } = orderArrives(shop);
  const order = page.getByRole('dialog', { name: `NEUE BESTELLUNG ${orderNumber}` });
  await order.getByRole('button', { name: 'Annehmen' }).click();
  await expect(page.locator('html')).toHaveAttribute('data-rings');
  // The dialog stays open after the first "Annehmen" and closes with the second.
  await order.getByRole('button', { name: 'Annehmen' }).click();
  await expect(order).toBeHidden();

  const strip = page.getByRole('button', { name: '1 Buchung(en) nicht gesendet' });
  await strip.click();
  await page.getByRole('button', { name: 'Erneut senden' }).click();
  await expect(page.getByText('Keine nicht gesendeten Buchungen')).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'Schliessen' }).click();
  await expect(strip).toBeHidden();
  // Exactly one opening in the books shows that the booking arrived and was not sent twice.
  expect(shop.drawerOpenings).toHaveLength(1);

  shop.failures.push({ kind: 'unreachable' });
  // The reload has to bring the signed-in person back without any help from the service.
  await page.reload();
  await expect(page.getByText('Aylin Demir')).toBeVisible();
});
