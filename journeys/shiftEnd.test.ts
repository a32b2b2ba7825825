/*
 * Follows one person from sign-in to the end of the shift, with the time clock opened on the way.
 * The counted cash is typed on the dialog's own keys, then checked on the printed report and in
 * the shop's shift record.
 */
import { expect } from '@playwright/test';
import { test, typePin } from './shop.ts';

test('somebody clocks out and goes home: the shift ends with its report on paper', async ({
  page,
  shop: { service },
}) => {
  test.slow();
  const { shop, printer } = service;
  await page.goto('/');
  await page.getByRole('button', { name: 'Aylin Demir' }).click();
  await typePin(page, '3333');
  // Waits until the service has recorded the start, since the rest of the test needs a running
  // shift to close.
  await expect.poll(() => shop.shifts.map(({ staffId }) => staffId)).toEqual(['aylin']);

  await page.getByRole('button', { name: 'Stempeluhr' }).click();
  const timeclock = page.getByRole('dialog', { name: 'Stempeluhr' });
  await expect(timeclock.locator('svg[height="260"]')).toBeVisible();
  await timeclock.getByRole('button', { name: 'Schliessen' }).click();

  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await page.getByRole('button', { name: 'Abmelden' }).click();
  await page.getByRole('button', { name: 'Später' }).click(); // her guests still sit at their tables
  await page.getByRole('button', { name: /^Schicht beenden/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Schicht beenden' });
  for (const digit of '310') await dialog.getByRole('button', { name: digit, exact: true }).click();
  await dialog.getByRole('button', { name: 'Schliessen + drucken' }).click();
  const paper = () => printer.sheets.at(-1)?.lines.join('\n') ?? '';
  // The s flag lets the dots run across line breaks, so the three texts may stand on different
  // lines but must keep this order.
  await expect.poll(paper).toMatch(/X-RAPPORT.*Aylin Demir.*Endbestand: +CHF 310.00/s);
  await expect(dialog).toBeHidden();
  await expect(page.getByRole('button', { name: 'PAUSE' })).toBeHidden();
  // Typing 3, 1, 0 means CHF 310.00, hence 31000 cents, on the one and only shift.
  expect(shop.shifts).toEqual([expect.objectContaining({ closingCashCents: 31000, endedAt: expect.any(String) })]);
});
