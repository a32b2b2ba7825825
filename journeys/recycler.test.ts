/*
 * Plays a guest at the cash recycler by putting money straight into the simulated machine while
 * the browser shows the register. Three sales of the same amount follow each other: one goes
 * through, one is refused by the service at first, and one loses its page halfway. The machine's
 * cash is compared with a single starting amount, so the expected differences add up from sale to
 * sale. The last part reads and refills the machine from the reports, then lets it refuse.
 */
import { expect as hastily, type Page } from '@playwright/test';
import { expectSold } from './counter.ts';
import { test, typePin } from './shop.ts';

/** The machine is asked once a second, and a busy computer takes its time. */
const expect = hastily.configure({ timeout: 20_000 });

const picture = async (page: Page, name: string) => {
  const { SHOTS } = process.env;
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/${name}-${page.viewportSize()?.width}.png` });
};

async function signIn(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
}

/** Sells coffee for 32.40, to be paid at the machine. */
async function sell(page: Page): Promise<void> {
  // Four at 4.50 and three at 4.80 make 32.40; the button below carries this total, so a changed
  // price stops the test there.
  for (const [name, pieces] of [['Espresso', 4] as const, ['Café Crème', 3] as const])
    for (let piece = 0; piece < pieces; piece += 1)
      await page.getByRole('button', { name: new RegExp(`^${name} CHF`) }).click();
  await page.getByRole('button', { name: 'Kassieren CHF 32.40' }).click();
  await page.getByRole('button', { name: 'Mit Bargeld-Automat kassieren' }).click();
}

async function leaveReceipt(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
  // The change has to be gone from the screen before "Fertig" is pressed.
  await expect(page.getByText('Rückgeld')).toBeHidden();
  await page.getByRole('button', { name: 'Fertig' }).click();
}

test('a guest pays at the cash recycler, and each franc in it is found again', async ({ page, shop }) => {
  test.slow();
  // These names refer to the running shop's own objects, so failures has to be added to with push;
  // giving the local name a new array would not reach the service.
  const { terminals, recycler: memory, orders, failures } = shop.service.shop;
  const { recycler } = terminals;
  memory.isOn = true;
  const before = recycler.cashCents;
  const insert = async (...values: number[]) => {
    // Asks the machine and not the page whether a payment is running, so inserting also works
    // while no register is open.
    await expect.poll(() => recycler.payment).toBeTruthy();
    for (const value of values) recycler.insert(value);
  };
  await signIn(page);
  await sell(page);
  await insert(2000);
  // 32.40 − 20.00 is still to be paid.
  await expect(page.getByText('CHF 12.40')).toBeVisible();
  await picture(page, 'machine');
  await insert(5000);
  await expectSold(page);
  expect(orders.at(-1)?.payments).toMatchObject([{ amountCents: 3240, givenCents: 7000 }]);
  // 70.00 went in for 32.40: the machine keeps 3240 cents, and 3760 lie in the tray as change.
  expect([recycler.cashCents - before, memory.trayCents]).toEqual([3240, 3760]);
  await leaveReceipt(page);

  // The service refuses the sale once: the next press books it with the cash that the machine has.
  failures.push({ kind: 'refuse', path: 'POST /pos/orders', status: 400, error: 'promotion_invalid', times: 1 });
  await sell(page);
  await insert(5000);
  await expect(page.getByText(/^Bargeld angenommen, aber Bestellung NICHT gebucht/)).toBeVisible();
  await picture(page, 'machine-refused');
  // No money is inserted again; the 50.00 from before pay for this second attempt.
  await page.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expectSold(page);
  expect(orders.at(-1)?.payments).toMatchObject([{ amountCents: 3240, givenCents: 5000 }]);
  // Two sales of 3240 cents. A second charge for the refused one would show here.
  expect(recycler.cashCents - before).toBe(6480);
  await leaveReceipt(page);

  // The register ends while coins go in, and the guest pays on.
  await sell(page);
  await insert(500);
  await page.goto('about:blank');
  await insert(5000);
  await page.goto('/');
  const list = page.getByRole('alertdialog', { name: 'Offene Bargeld-Abgleiche' });
  // The list names the price of the sale, not the 55.00 that were put in.
  await expect(list).toContainText('1× — CHF 32.40');
  await picture(page, 'machine-list');
  await list.getByRole('button', { name: 'OK' }).click();

  await page.getByRole('button', { name: 'Rapporte' }).click();
  await page.getByRole('tab', { name: 'Bargeld-Automat' }).click();
  await expect(page.getByRole('heading', { name: 'Automaten-Bestand' })).toBeVisible();
  memory.cash = { ...memory.cash, 5: 1, 100000: 1 };
  // The counts were changed in the service just before, so they have to be read anew for the
  // warning to appear.
  await page.getByRole('button', { name: 'Bestand jetzt lesen' }).click();
  await expect(page.getByText('Kleingeld unter Schwelle')).toBeVisible();
  await picture(page, 'recycler');
  await page.getByRole('textbox', { name: 'Betrag (CHF)' }).fill('12,5');
  await picture(page, 'recycler-typed');
  await page.getByRole('button', { name: 'Auffüllung' }).click();
  await page.getByRole('button', { name: 'Ja' }).click();
  await expect(page.getByText('Bewegung ausgeführt und im Kassenbuch dokumentiert')).toBeVisible();
  await picture(page, 'recycler-moved');
  // "12,5" with a comma is understood as 12.50. The amount stays 0 because the entry records the
  // move into the machine separately.
  expect(shop.service.shop.cashBook.at(-1)).toMatchObject({ amountCents: 0, intoMachineCents: 1250 });

  // Whoever looks at the coins further down reads why their number stays as it was.
  recycler.troubles.add('refusing');
  await page.getByRole('button', { name: 'Automaten-Oberfläche' }).scrollIntoViewIfNeeded();
  await page.getByRole('button', { name: 'Bestand jetzt lesen' }).click();
  // A ratio of 1 asks for the whole message within the view, although the page was scrolled down
  // beforehand.
  await expect(page.getByText(/^Automat nicht/)).toBeInViewport({ ratio: 1 });
  await picture(page, 'recycler-off');
});
