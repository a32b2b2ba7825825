/*
 * Covers selling at the counter: filling the cart by tap, search, scan and typed number, paying,
 * and what a fast hand meets while the screen changes. Most tests sign in, act on the page through
 * the helpers for cart and product, and compare the result with the cart or with the shop's
 * orders. Several make the service slow, silent or unreachable through the shop object, always
 * after signing in, so the page has started normally. Others measure positions and sizes in the
 * browser, because a key that moves under a finger or a word that breaks shows in no text.
 */
import { expect, type Page } from '@playwright/test';
import { fail } from '../demo/requests/failures.ts';
import { expectSold } from './counter.ts';
import { scan, test, typeByHand, typePin } from './shop.ts';

const signIn = async (page: Page) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
};
const cart = (page: Page) => page.getByRole('complementary', { name: 'Warenkorb' });
/**
 * The price has to follow the name directly, so "Espresso" does not find a product whose name goes
 * on after that word. The name becomes part of a pattern: characters such as brackets or a plus
 * would need escaping.
 */
const product = (page: Page, name: string) =>
  page.getByRole('region', { name: 'Produkte' }).getByRole('button', { name: new RegExp(`^${name} (ab )?CHF`) });

test('somebody new brings three products to the pay button', { tag: '@sizes' }, async ({ page }) => {
  await signIn(page);
  await expect(cart(page)).toContainText('Tippen Sie auf ein Produkt, um es hinzuzufügen');
  await product(page, 'Espresso').click();
  await product(page, 'Café Crème').click();
  await page.getByRole('button', { name: 'Backwaren' }).click();
  await product(page, 'Buttergipfel').click();
  await cart(page).getByRole('button', { name: 'Kassieren CHF 11.10' }).click();
  await expect(page.getByRole('dialog', { name: 'Kassieren' })).toContainText('11.10');
});

// Repeated products join one line. Espresso twice, Schale, Cappuccino, Rüeblitorte, seven Weggli,
// Bergkäse and Geschenkkorb make seven lines, and the five different codes that are scanned make
// the other five.
test('twelve lines by tap, search and scan cost what the shop works out', async ({ page, shop: { service } }) => {
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' }).click();
  await signIn(page);
  for (const name of ['Espresso', 'Schale', 'Espresso']) await product(page, name).click();
  await product(page, 'Cappuccino').click();
  await press(/^Hafermilch/);
  await press('% Rabatt');
  await press('10%');
  await press(/^Hinzufügen/);

  await press('Produkt suchen');
  await page.keyboard.type('rüebli');
  await press(/^Rüeblitorte/);
  await press('Backwaren');
  for (let piece = 0; piece < 7; piece++) await product(page, 'Weggli').click();
  await press('Käse & Feinkost');
  await product(page, 'Bergkäse').click();
  // One number is typed with a comma and the other, further down, with a point; both have to be
  // understood. At CHF 32.00 a kilo, 0.347 kg comes to 11.104, so the screen and the shop must
  // also round alike.
  await typeByHand(page, '0,347');
  await press('In den Warenkorb');
  await press('Geschenke');
  await page.getByRole('button', { name: 'Geschenkkorb Betrag eingeben' }).click();
  await typeByHand(page, '45.5');
  await press('In den Warenkorb');

  // A bottle of a variant, an extra piece, and a beer.
  for (const code of ['2100000001026', '2100000002030', '2100000002030', '2100000004010', '2100000001033'])
    await scan(page, code);
  await scan(page, '2100000001057');
  await page.mouse.click(5, 5); // a quick hand is already at the next product
  await press('Ausweis geprüft');

  const lines = cart(page).getByRole('listitem');
  await expect(lines).toHaveCount(12);
  await expect(lines.filter({ hasText: 'Rüeblitorte' })).toContainText('Torte der Woche -10%');
  await expect(lines.filter({ hasText: 'Weggli' })).toContainText('Weggli-Sack');
  const payKey = cart(page).getByRole('button', { name: /^Kassieren CHF/ });
  // The text is taken before the tap, as the cart is emptied by the sale. It is compared below
  // with the total that the shop stored.
  const shown = (await payKey.textContent()) ?? '';
  await payKey.click();
  await press('Passend');
  await press('Bargeld - Abschliessen');
  // It refuses whatever costs something else there.
  await expectSold(page);
  // Without any order the defaults give no items and a total of 0, so the comparison fails with
  // readable values instead of an exception.
  const { items = [], totalCents = 0 } = service.shop.orders.at(-1) ?? {};
  expect([items.length, `Kassieren CHF ${(totalCents / 100).toFixed(2)}`]).toEqual([12, shown]);
});

test('six lines of the cart show at once, and forty rolls take one number', async ({ page }) => {
  await signIn(page);
  // Five taps give four lines, because the second Schale raises the first to two: CHF 10.40 is
  // twice 5.20.
  for (const name of ['Espresso', 'Ristretto', 'Café Crème', 'Schale', 'Schale']) await product(page, name).click();
  const lines = cart(page).getByRole('listitem');
  const heights = () => lines.evaluateAll((all) => all.map((line) => line.getBoundingClientRect().height));
  await expect(lines.last()).toContainText('CHF 10.40');
  expect(await heights()).toEqual([44, 44, 44, 90]); // the one touched last has its keys
  await cart(page).getByRole('button', { name: 'Menge 1 — Ristretto' }).click();
  await cart(page).getByRole('button', { name: '+ 1' }).click();
  await expect(lines.nth(1)).toContainText('CHF 9.00');
  // The open keys have moved to the second line and the last one has shrunk back, so only one line
  // at a time takes 90 pixels.
  expect(await heights()).toEqual([44, 90, 44, 44]);
  await page.getByRole('button', { name: 'Backwaren' }).click();
  for (const name of ['Buttergipfel', 'Weggli']) await product(page, name).click();
  // Two more products bring the cart to six lines, and a ratio of 1 accepts none that is cut off
  // at an edge.
  for (const line of await lines.all()) await expect(line).toBeInViewport({ ratio: 1 });
  await cart(page).getByRole('button', { name: 'Menge 1 — Weggli' }).click();
  await typeByHand(page, '40');
  await page.getByRole('button', { name: 'Übernehmen' }).click();
  await expect(cart(page).getByRole('button', { name: 'Menge 40 — Weggli' })).toBeVisible();
});

test('a banner that comes by itself moves nothing while somebody taps', async ({ page, shop }) => {
  await signIn(page);
  await product(page, 'Espresso').click();
  /** How long nobody had touched the screen when it moved. */
  const calm = page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const screen = document.querySelector('main');
        const place = screen?.offsetTop;
        let touchedAt = performance.now();
        // Listening in the capture phase notes the touch before a handler further down could stop
        // the event.
        addEventListener('pointerdown', () => (touchedAt = performance.now()), { capture: true });
        const look = () => {
          // Looks once a frame until the main area has left its first position, then reports the
          // milliseconds since the last touch. If it never moves, the promise stays open and the
          // test runs into its time limit.
          if (screen?.offsetTop === place) requestAnimationFrame(look);
          else resolve(performance.now() - touchedAt);
        };
        look();
      }),
  );
  // The watch above is already running and is deliberately not awaited yet, so it sees the banner
  // that this failure brings.
  fail(shop.service.shop, { kind: 'unreachable' });
  await cart(page).getByRole('button', { name: 'Parken' }).click();
  await page.getByRole('alertdialog').getByRole('button').click();
  // Each tap is held for 300 ms, which keeps the hand busy while the banner is due.
  for (let taps = 0; taps < 3; taps++) await product(page, 'Espresso').click({ delay: 300 });
  expect(await calm).toBeGreaterThan(1900);
});

test('a double tap that takes a line out leaves the line alone that moves up to the finger', async ({ page }) => {
  await signIn(page);
  // The same drink with different milk stays on two lines, so there is a neighbour to move up.
  for (const milk of ['Hafermilch', 'Vollmilch']) {
    await product(page, 'Cappuccino').click();
    await page.getByRole('button', { name: new RegExp(`^${milk}`) }).click();
    await page.getByRole('button', { name: /^Hinzufügen/ }).click();
  }
  const lines = cart(page).getByRole('listitem');
  const oat = lines.filter({ hasText: 'Hafermilch' });
  await oat.getByRole('button', { name: /^Menge 1/ }).click();
  // Both clicks land on the same spot. The first removes the line, and the second meets whatever
  // has moved there; it must neither delete that line nor open a dialog.
  await oat.getByRole('button', { name: 'Löschen' }).last().dblclick();
  await expect(oat).toHaveCount(0);
  await expect(lines).toHaveCount(1);
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('the payment opens at once, and takes no money before the sale is checked', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  await signIn(page);
  await product(page, 'Espresso').click();
  const { length } = books.orders;
  // Holds back the answer about promotions for two seconds. The payment dialog has to open without
  // it, while the sale has to wait for it.
  fail(books, { kind: 'slow', ms: 2000, path: 'GET /pos/promotions/active' });
  const payKey = cart(page).getByRole('button', { name: /^Kassieren CHF/ });
  await payKey.click();
  await page.getByRole('button', { name: 'Passend' }).click({ timeout: 2000 });
  await page.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  // Read once and without waiting, right after the last tap: a sale booked before the check was
  // finished would already count here.
  expect(books.orders).toHaveLength(length);
  await expectSold(page);
  await expect.poll(() => books.orders.length).toBe(length + 1);
});

test('a double tap on an order type chooses it: nothing in the top bar moves when a neighbour comes or goes', {
  tag: '@sizes',
}, async ({ page }) => {
  await signIn(page);
  const takeAway = page.getByRole('button', { name: 'Mitnehmen' });
  // Only the horizontal position matters. It is compared before and after a neighbour disappears,
  // and again once the key that ends the break has come.
  const placeOf = async () => (await takeAway.boundingBox())?.x;
  const before = await placeOf();
  // If the bar closed up after the first tap, the second would hit another key or take the choice
  // back.
  await takeAway.dblclick();
  await expect(takeAway).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByRole('button', { name: 'Tisch auswählen' })).toBeHidden();
  expect(await placeOf()).toBe(before);

  await page.getByRole('button', { name: 'PAUSE' }).click();
  await page.getByRole('button', { name: 'Kurze Pause' }).click();
  await expect(page.getByLabel('Pause beenden')).toBeVisible();
  expect(await placeOf()).toBe(before);
});

test('whoever taps on while a dialog opens sells nothing below it', async ({ page }) => {
  await signIn(page);
  const more = page.getByRole('button', { name: 'Aktionen' });
  await more.focus();
  // Both before the browser paints: after that a tap beside this dialog closes it.
  await product(page, 'Espresso').evaluate(async (tile: HTMLElement) => {
    // A click from script runs its handlers at once, and awaiting null lets only pending
    // microtasks run. The tile is therefore clicked before the next frame, when the dialog may be
    // open for the program but is not yet painted.
    (document.activeElement as HTMLElement).click();
    await null;
    tile.click();
  });
  await expect(page.getByRole('dialog', { name: 'Aktionen' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(more).toBeFocused();
  await expect(cart(page).getByRole('listitem')).toHaveCount(0);
  // Shows that the tile does sell once the dialog is closed, so the empty cart above was not due
  // to a dead key.
  await product(page, 'Espresso').click();
  await expect(cart(page).getByRole('listitem')).toHaveCount(1);
});

test('products and categories are easy to read on small and large screens', async ({ page, shop }) => {
  const { menu } = shop.service.shop;
  // The added category has no products, so the list gets longer while the number of products stays
  // the same. It goes in before signing in, so that the page loads it.
  if (menu[0]) menu.push({ ...menu[0], id: 'season', name: 'Saison', products: [] }); // one more than there is room for
  await page.setViewportSize({ width: 1024, height: 600 });
  await signIn(page);
  const { length } = menu.flatMap(({ products }) => products);
  await expect(page.getByRole('button', { name: 'Alle Produkte' })).toContainText(String(length));
  const categories = page.getByRole('navigation', { name: 'Kategorien' });
  await expect(categories.locator('svg')).toBeVisible();
  // Reads the computed opacity of the element around the arrow: near 1 when categories are left
  // below the edge, 0 when all of them fit.
  const moreBelow = () =>
    categories.locator('div:has(> svg)').evaluate((sign) => Number(getComputedStyle(sign).opacity));
  expect(await moreBelow()).toBeGreaterThan(0.5);
  await categories.getByRole('button', { name: 'Käse & Feinkost' }).click();
  await expect(product(page, 'Bergkäse')).toContainText('CHF 32.00/kg');

  await categories.getByRole('button', { name: 'Torten & Kuchen' }).click();
  const cake = product(page, 'Schwarzwäldertorte');
  /** How much of its tile the name fills, and its size. */
  const nameOf = () =>
    cake.evaluate((tile) => {
      // Relies on the name being the second child of the tile. A range around its contents
      // measures the words themselves, whereas the element's box could be wider than its text.
      const name = tile.children[1] as HTMLElement;
      const words = document.createRange();
      words.selectNodeContents(name);
      return [
        words.getBoundingClientRect().width / tile.clientWidth,
        Number.parseFloat(getComputedStyle(name).fontSize),
      ];
    });
  await page.setViewportSize({ width: 1280, height: 800 });
  // Words 150 pixels wide on a tile of 200 give 0.75 and pass; 130 pixels give 0.65 and do not.
  expect((await nameOf())[0]).toBeGreaterThan(0.7);
  expect(await moreBelow()).toBe(0);
  await page.setViewportSize({ width: 1920, height: 1080 });
  expect((await nameOf())[1]).toBeGreaterThan(15);
});

test('a dialog that is open while the day is closed elsewhere can still be finished', async ({ page, shop }) => {
  await signIn(page);
  await page.getByRole('button', { name: 'Produkt suchen' }).click();
  // Changes the lock inside the shop, as a closing at another register would, while the search
  // dialog is open here.
  Object.assign(shop.service.shop.lock, { locked: true, lockReason: 'DAY_CLOSE' });
  await expect(cart(page)).toBeHidden();
  await page.getByRole('dialog').getByRole('button', { name: 'Schliessen' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('the stored menu sells while the service is away, and a refresh says whether it worked', async ({
  page,
  shop: { service },
}) => {
  await signIn(page);
  await page.getByRole('button', { name: 'Aktualisieren' }).click();
  const done = page.getByText('Aktualisiert', { exact: true });
  await expect(done).toBeVisible();
  // It leaves the order type above and the cart at the right alone.
  const { x = 0, y = 0, width = 0 } = (await done.boundingBox()) ?? {};
  // The message must begin below the top 72 pixels and end left of 724, which is 1024 less 300. If
  // it has no box, the zeros from the defaults fail the first condition.
  expect([y > 72, x + width < 1024 - 300]).toEqual([true, true]);
  // The first message has to be gone before the service is cut off. Otherwise it could be taken
  // for a success of the second refresh.
  await expect(done).toBeHidden();
  fail(service.shop, { kind: 'unreachable' });
  await page.getByRole('button', { name: 'Aktualisieren' }).click();
  await product(page, 'Espresso').click();
  await expect(cart(page).getByRole('listitem')).toHaveCount(1);
  await expect(done).toBeHidden();
});

test('the stored menu comes also while many requests hang at a service that says nothing', async ({
  page,
  shop: { service },
}) => {
  await signIn(page);
  await expect(product(page, 'Espresso')).toBeVisible();
  // Waits until the stored copy can be fetched. Without it the reload below would have nothing to
  // show.
  await expect.poll(() => page.evaluate(async () => (await fetch('/stored/pos_menu_copied')).status)).toBe(200);
  fail(service.shop, { kind: 'silent' });
  await page.reload();
  await page.evaluate(() => {
    // The number in the query makes twelve different addresses. Over HTTP/1.1 a browser opens only
    // about six connections to a host, so these are enough to occupy them all.
    for (let count = 0; count < 12; count++) void fetch(`/service/pos/tables?${count}`, { credentials: 'omit' });
  });
  await expect(product(page, 'Espresso')).toBeVisible();
});

/** Words on the keys of products that go on in a second line, other than behind a hyphen. */
const tornWords = (page: Page): Promise<string[]> =>
  page.getByRole('button', { name: / CHF \d/ }).evaluateAll((keys) =>
    keys.flatMap((key) => {
      const torn: string[] = [];
      const texts = document.createTreeWalker(key, NodeFilter.SHOW_TEXT);
      for (let text = texts.nextNode(); text; text = texts.nextNode())
        for (const { 0: word, index } of text.textContent?.matchAll(/[^\s\u00ad-]+/g) ?? []) {
          // A range around one word yields a rectangle for each line it runs over. Tops of 10 and
          // 28 are two values in the set, so the word counts as torn. Hyphens and soft hyphens end
          // a word in the pattern, so a break behind them is allowed.
          const range = document.createRange();
          range.setStart(text, index);
          range.setEnd(text, index + word.length);
          if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) torn.push(word);
        }
      return torn;
    }),
  );

test('no word on the key of a product is torn', { tag: '@sizes' }, async ({ page }) => {
  await signIn(page);
  for (const [category, first] of [
    ['Heissgetränke', 'Espresso'],
    ['Sandwiches & Salate', 'Schinkensandwich'],
    ['Warme Küche', 'Tagessuppe'],
    ['Käse & Feinkost', 'Bergkäse'],
  ] as const) {
    await page.getByRole('button', { name: category }).click();
    // The first product of the category has to be there before measuring, or the keys of the
    // previous category would be checked.
    await product(page, first).waitFor();
    expect(await tornWords(page)).toEqual([]);
  }
});
