/*
 * Drives the register in a browser through cash handling and the closing of a day, then compares
 * the screen with the service's books and the sheets of its printer. The tests also change `books`
 * directly to settle tickets, plant failures or play a second register. `signIn` comes before the
 * work on screen, `sell` brings in money and `typeSum` enters amounts on the keypad. The books
 * count in cents and the screen in francs, so CHF 154.95 has to meet 15495.
 */
import { expect, type Page } from '@playwright/test';
import { closeDay } from '../demo/day/registerDay.ts';
import { cashInDrawer } from '../demo/sales/cash.ts';
import { test, typePin } from './shop.ts';

async function signIn(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
}

/** Sells an espresso for CHF 4.50, perhaps with a tip of 0.45. */
async function sell(page: Page, payment: string, { withTip = false } = {}): Promise<void> {
  await page.getByRole('button', { name: /^Espresso CHF/ }).click();
  if (withTip) {
    await page.getByRole('button', { name: 'Aktionen' }).click();
    await page.getByRole('button', { name: 'Trinkgeld' }).click();
    await page.getByRole('button', { name: '10%' }).click();
    await page.getByRole('button', { name: 'Speichern' }).click();
  }
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Kassieren' });
  await dialog.getByRole('button', { name: payment, exact: true }).click();
  // Cash asks for the note handed over and has its own finishing button, while the other method
  // used here asks a question answered with 'Ja'. Change goes back out of the 20 note, so a sale
  // of 4.95 adds 4.95 to the drawer.
  if (payment === 'Bargeld') {
    await dialog.getByRole('button', { name: '20', exact: true }).click();
    await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  } else await dialog.getByRole('button', { name: 'Ja' }).click();
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
  await page.getByRole('button', { name: 'Fertig' }).click();
}

/**
 * Clicks one on-screen key for each character. Without `exact`, '2' would match every button whose
 * name contains a 2.
 */
async function typeSum(page: Page, digits: string): Promise<void> {
  for (const digit of digits) await page.getByRole('button', { name: digit, exact: true }).click();
}

const closeForGood = async (page: Page): Promise<void> => {
  await page.getByRole('button', { name: 'Kasse abschliessen (Z) — endgültig' }).click();
  await page.getByRole('button', { name: 'Endgültig abschliessen' }).click();
};

test('a day from its opening cash to its Z report: screen, paper and books agree', async ({
  page,
  shop: { service },
}) => {
  test.slow();
  const { shop: books, printer } = service;
  // Tickets left at SAVED are set to PAID first, so that the close finds none of them open.
  for (const order of books.orders) if (order.ticketStatus === 'SAVED') order.ticketStatus = 'PAID';
  books.features.cashSkimThresholdCents = 20000;
  // Closing the day in the books before signing in makes the register start at its opening screen.
  // The totals checked at the end then come from the two sales below alone.
  closeDay(books);
  await signIn(page);
  await page.getByRole('heading', { name: 'Kasse abgerechnet' }).waitFor();
  await typeSum(page, '200');
  await page.getByRole('button', { name: 'Kasse öffnen' }).click();

  await sell(page, 'Bargeld', { withTip: true });
  await page.getByRole('button', { name: 'PAUSE' }).click();
  await page.getByRole('button', { name: /^Kurze Pause/ }).click();
  await page.getByRole('region', { name: 'Pause aktiv' }).getByRole('button', { name: 'Pause beenden' }).click();
  await sell(page, 'Karte extern');
  // The list must hold exactly one break, and that one must have ended.
  expect(books.shifts.at(-1)?.breaks).toEqual([expect.objectContaining({ endedAt: expect.any(String) })]);
  // 200.00 opening cash + 4.50 + 0.45 tip = 204.95. The card sale adds nothing to the drawer. The
  // sum lies above the threshold of 200.00 set at the start, which is why the banner can be
  // clicked.
  await page.getByRole('button', { name: /^Bargeldbestand CHF 204\.95/ }).click();
  await typeSum(page, '50');
  await page.getByRole('button', { name: 'Entnahme buchen' }).click();
  // 204.95 - 50.00 = 154.95 is below the threshold, so the banner goes. Waiting for that also lets
  // the booking finish before the books are read.
  await page.getByText('Bargeldbestand').waitFor({ state: 'hidden' });
  expect(cashInDrawer(books)).toBe(15495);

  await page.getByRole('button', { name: 'Rapporte' }).click();
  await page.getByRole('button', { name: 'Stückweise zählen' }).click();
  const count = page.getByRole('dialog', { name: 'Stückweise zählen' });
  await count.getByRole('button', { name: /^CHF 50 Note/ }).click();
  await typeSum(page, '3');
  await count.getByRole('button', { name: /^CHF 2 Münze/ }).click();
  await typeSum(page, '2');
  // Six presses, for steps 6 to 11, lead past the steps left without a count. Three notes of 50
  // and two coins of 2 make 154.00, which is 0.95 short of the expected 154.95.
  for (let step = 6; step < 12; step += 1) await count.getByRole('button', { name: 'Weiter' }).click();
  await count.getByRole('button', { name: 'Übernehmen' }).click();
  await page.getByText('CHF -0.95').waitFor();

  await closeForGood(page);
  await page.getByText('Tagesabschluss erfolgreich').waitFor();
  await page.getByRole('heading', { name: 'Kasse abgerechnet' }).waitFor();
  await page.getByText('CHF -0.95').waitFor();
  await page.getByText('CHF 9.00').first().waitFor();
  // Screenshots are taken just when SHOTS names a folder, and the viewport width in the name keeps
  // runs of different sizes apart. Escape leaves the opening dialog again, so the steps that
  // follow find the same screen either way.
  if (process.env.SHOTS) {
    await page.screenshot({ path: `${process.env.SHOTS}/closed-${page.viewportSize()?.width}.png` });
    await page.getByRole('button', { name: 'Kasse öffnen' }).click();
    await page.screenshot({ path: `${process.env.SHOTS}/opening-${page.viewportSize()?.width}.png` });
    await page.keyboard.press('Escape');
  }
  // Revenue is 2 × 450 = 900 without the tip. The tip of 45 is reported apart, yet it counts
  // towards the expected cash because it was paid in cash.
  expect(books.sealedDays.at(-1)).toMatchObject({
    totalRevenueCents: 900,
    cashCountCents: 15400,
    differenceCents: -95,
    detail: { expectedCashCents: 15495, totalTipsCents: 45 },
  });
  const paper = printer.sheets.at(-1)?.lines.join('\n');
  expect(paper).toMatch(/Soll \(erwartet\): +CHF 154\.95\nIst \(gezählt\): +CHF 154\.00\nDifferenz: +CHF -0\.95/);

  await page.getByRole('button', { name: 'Kasse', exact: true }).click();
  await page.getByRole('button', { name: 'Kasse öffnen' }).waitFor();
});

test('a sale that was not sent yet holds up the close, and paper that runs out loses no report', async ({
  page,
  shop: { service },
}) => {
  test.slow();
  const { shop: books, printer } = service;
  for (const order of books.orders) if (order.ticketStatus === 'SAVED') order.ticketStatus = 'PAID';
  await signIn(page);
  // The order cannot reach the service, so the sale stays in the register's queue, and the close
  // has to ask about it.
  books.failures = [{ kind: 'unreachable', path: 'POST /pos/orders' }];
  await sell(page, 'Bargeld');
  await printer.setTrouble('paperOut', true);

  await page.getByRole('button', { name: 'Rapporte' }).click();
  await page.getByRole('button', { name: 'Kasse abschliessen (Z) — endgültig' }).click();
  const waiting = page.getByRole('alertdialog', { name: 'Offline-Warteschlange' });
  await waiting.getByRole('button', { name: 'Trotzdem abschliessen' }).click();
  // Two dialogs in turn ask about the missing count, and each must be answered before the close
  // goes on.
  for (const title of ['Bargeld nicht gezählt', 'Kasse abschliessen (Z)?'])
    await page.getByRole('alertdialog', { name: title }).getByRole('button', { name: 'Ohne Zählung' }).click();
  await page.getByText('Drucken fehlgeschlagen').waitFor();

  // A reload drops what the page held in memory, so the closing notice can only reappear if it was
  // kept elsewhere.
  await page.reload();
  await page.getByText('Abschlusstag').waitFor();
  await printer.setTrouble('paperOut', false);
  // Taken just before the reprint, so that exactly one more sheet can be expected whatever was
  // printed earlier.
  const { length } = printer.sheets;
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('button', { name: 'Rapporte' }).click();
  await page.getByRole('button', { name: 'Z-Bericht drucken' }).click();
  await expect.poll(() => printer.sheets.length).toBe(length + 1);
  expect(printer.sheets.at(-1)?.lines).toContain('Bargeld nicht gezählt');
});

test('a withdrawal that is answered late closes no dialog but its own, and its failure is told', async ({
  page,
  shop: { service },
}) => {
  const { shop: books } = service;
  books.features.cashSkimThresholdCents = 20000;
  await signIn(page);
  const open = () => page.getByRole('button', { name: /^Bargeldbestand/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Geld abschöpfen' });
  // Books a withdrawal of 5 whose answer takes 1.5 seconds, and closes the dialog with Escape
  // while that answer is still on its way. It needs the dialog to be open already.
  const leaveWhileItIsBooked = async () => {
    books.failures = [{ kind: 'slow', path: 'POST /pos/cash-skim', ms: 1500, times: 1 }];
    await typeSum(page, '5');
    await dialog.getByRole('button', { name: 'Entnahme buchen' }).click();
    await page.keyboard.press('Escape');
  };
  await open();
  await leaveWhileItIsBooked();
  await open();
  await page.getByText('Abschöpfung gebucht').waitFor();
  // The answer to the first withdrawal arrives while the dialog is open for a second one, which
  // must stay.
  await expect(dialog).toBeVisible();

  await leaveWhileItIsBooked();
  // The dialog is still open from above, so `open` is not called again. The day is closed in the
  // books during the delay, and the register must then tell that nothing was booked, although the
  // dialog is gone.
  closeDay(books);
  await page.getByText('NICHT gebucht').waitFor();
});

test('whoever takes money out reads what another register has left of it', async ({ page, shop: { service } }) => {
  const { shop: books } = service;
  books.features.cashSkimThresholdCents = 20000;
  await signIn(page);
  const banner = page.getByRole('button', { name: /^Bargeldbestand CHF 320\.00/ });
  await banner.waitFor();
  // Written straight into the books, as by another register: 320.00 - 250.00 = 70.00. The click
  // that follows still looks for the banner with the old 320.00, while the dialog must already
  // show what is left.
  books.cashBook.push({ at: new Date().toISOString(), amountCents: -25000, reason: 'Entnahme' });
  await banner.click();
  await expect(page.getByRole('dialog', { name: 'Geld abschöpfen' })).toContainText('CHF 70.00');
  await expect(banner).toBeHidden();
});
