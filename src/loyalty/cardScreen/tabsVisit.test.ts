/*
 * Plays whole visits against the demo shop: a guest orders on a card, the card is asked for, and
 * the outcome is read from alerts, toasts, the cart, the shop's own records and the calls of
 * `toCheckout`. The `desk` fixture signs in, gives out one card and opens the visit, so a test
 * begins with a single open tab. Failures put into `shop.failures` make a request slow, refused or
 * lost, mostly once, which lets the same step be tried again in the same test.
 */
import { beforeEach, expect, vi } from 'vitest';
import { lineOf } from '../../../demo/goods/prices.ts';
import type { Shop } from '../../../demo/shop.ts';
import { add, cart, lines, product, startCart, toasts } from '../../../fixtures/cart.ts';
import { alert, press } from '../../../fixtures/checkout.ts';
import { test as base } from '../../../fixtures/shop.ts';
import { api } from '../../service/api.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { drainQueue } from '../../service/queue/offlineSync.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import type { CustomerCardTab } from '../customerCardTabs.ts';
import { createCardScan } from './cardScan.ts';
import { createTabsVisit, type TabsVisit } from './tabsVisit.ts';

interface Desk {
  shop: Shop;
  visit: TabsVisit;
  /** Asks for a card, whose number is typed. */
  ask: (mode: 'issue' | 'bill' | 'lookup', uid: string) => Promise<void>;
  /** A guest orders on the card. */
  order: (productId: string) => Promise<unknown>;
  leave: () => void;
}

const UID = '04A1B2C3';
const toCheckout = vi.fn();

/** Sandra has given a card to a guest who pays in the end. */
const test = base.extend<{ desk: Desk }>({
  desk: async ({ service: { shop } }, use) => {
    // Set before the features are loaded below. With customerCardBalance, `issueTo` also looks
    // among the balance accounts, which the case of a card already in use with a balance depends
    // on.
    Object.assign(shop.features, { customerCardTab: true, customerCardBalance: true });
    await useAuthStore.getState().loginWithPin('sandra', '1111');
    await useFeaturesStore.getState().load();
    const { data } = await api.post<{ id: string }>('/pos/customer-cards', {
      cardUid: UID,
      firstName: 'Noah',
      lastName: 'Wüthrich',
    });
    const scan = createCardScan();
    const visit = createTabsVisit(scan, toCheckout);
    const leave = visit.cards.open();
    const idle = () => vi.waitFor(() => expect(visit.cards.store.getState().busy).toBe(false), { timeout: 10_000 });
    await use({
      shop,
      visit,
      leave,
      ask: async (mode, uid) => {
        // The scan is awaited as soon as this returns, so the typed number is taken before the
        // reader has answered. Typing it sets `busy` in the same turn, and only therefore does
        // `idle` wait for the whole work and not pass at once.
        visit.ask(mode);
        scan.type(uid);
        await idle();
      },
      order: (productId) =>
        api.post('/pos/orders/save-ticket', { customerCardTabId: data.id, items: [lineOf(shop, productId)] }),
    });
    leave();
  },
});

beforeEach(() => {
  startCart();
  toCheckout.mockClear();
});

/**
 * An alert goes before toasts and is read before OK is pressed. Without one, the newest toast
 * answers, which may stem from an earlier step of the test.
 */
const said = (): string | undefined => {
  const shown = alert();
  press('OK');
  return shown ? `${shown.title}: ${shown.text}` : toasts().at(-1);
};

// The first number is refused by the scan itself, before any request. The others get through to
// the lookup of the tab, and the one in use with a balance also to the lookup of the account.
test.for<['issue' | 'bill' | 'lookup', string, string]>([
  ['issue', '04-A1-B2', 'Fehler: Ungültige Karten-UID'],
  ['issue', UID, 'Diese Karte ist bereits ausgegeben: Noah Wüthrich · CHF 0.00'],
  [
    'issue',
    '04A17C5200E382',
    'Karte ausgeben: Diese Karte ist schon als «Karte mit Guthaben» in Gebrauch (Luca Ferrari).',
  ],
  ['bill', UID, 'Keine offenen Bons auf dieser Karte: Noah Wüthrich'],
  ['lookup', '04FFFFFF', 'Keine offene Kundenkarte: UID 04FFFFFF'],
])('%s of the card %s: %s', async ([mode, uid, text], { desk: { ask } }) => {
  await ask(mode, uid);
  expect(said()).toContain(text);
});

test('all that a guest has ordered on a card comes as one bill', async ({ desk }) => {
  const { shop, ask, order } = desk;
  await order('kaesewaehe');
  await order('espresso');
  await ask('bill', UID);
  expect([lines(), toCheckout.mock.calls.length]).toEqual([['1 kaesewaehe 850', '1 espresso 450'], 1]);
  const bill = shop.orders.at(-1);
  // Asked for again, it is the same bill.
  cart().clearCart();
  // A tab without open tickets can still be billed as long as its settledOrderId is filled;
  // otherwise the visit would tell that the card is empty.
  await ask('bill', UID);
  expect([cart().loadedTicketId, shop.orders.at(-1)]).toEqual([bill?.id, bill]);
});

test('a bill is charged by what it says, also where a number came as text', async ({ desk: { shop, ask, order } }) => {
  await order('espresso');
  await ask('bill', UID);
  cart().clearCart();
  // Alters the stored bill between two requests. The cart was cleared first, so what it holds
  // afterwards comes from the altered bill alone: the text "2" as the number 2, the lacking name
  // as "?".
  Object.assign(shop.orders.at(-1)?.items[0] ?? {}, { quantity: '2', productName: null });
  await ask('bill', UID);
  expect(cart().items).toMatchObject([{ quantity: 2, product: { name: '?' } }]);
});

test('no bill is made while something that was ordered on the card has not reached the service', async ({ desk }) => {
  const { shop, ask, order } = desk;
  await order('espresso');
  // Fails one ticket only. It waits in the queue until `drainQueue` sends it, and a bill made
  // before that would hold the espresso of 450 without the 850.
  shop.failures = [{ kind: 'unreachable', path: 'save-ticket', times: 1 }];
  await order('kaesewaehe');
  useOfflineQueueStore.getState().setOnline(true);
  await ask('bill', UID);
  expect([said(), lines()]).toEqual([expect.stringContaining('Wartet auf Verbindung'), []]);
  await drainQueue();
  await ask('bill', UID);
  expect(lines()).toEqual(['1 espresso 450', '1 kaesewaehe 850']);
});

// The second and third case are noticed by `awaitHere`: the visit is over, or the shown tab is no
// longer null. It does not look at the cart, so the first case has to be noticed within `billTab`.
test.for<[string, (desk: Desk) => void, string[]]>([
  ['the next guest orders', () => add(product('tee', 400)), ['1 tee 400']],
  ['the screen is left', ({ leave }) => leave(), []],
  [
    'the next guest’s card is opened',
    ({ visit }) => visit.show({ ...(visit.cards.store.getState().list[0] as CustomerCardTab) }),
    [],
  ],
])('a bill that comes after %s loads nothing', async ([, goOn, left], { desk }) => {
  await desk.order('espresso');
  desk.shop.failures = [{ kind: 'slow', path: '/bill', ms: 300, times: 1 }];
  const billed = desk.ask('bill', UID);
  // The change must come while the bill is on its way. If the screen were left during the lookup
  // of the tab, the visit would stop there and no bill would be asked for at all.
  await vi.waitFor(() => expect(desk.shop.requests.at(-1)?.url).toContain('/bill'), { timeout: 10_000 });
  goOn(desk);
  await billed;
  expect([lines(), toCheckout.mock.calls]).toEqual([left, []]);
});

test('only with a reason and the own PIN is given up what a guest owes', async ({
  desk: { shop, visit, ask, order },
}) => {
  await order('espresso');
  await ask('lookup', UID);
  // Follows the order of the checks: "111" has too few digits, the blank reason is empty once
  // trimmed, and "2222" has the right form, so only the service can refuse it. The tab stays shown
  // after each refusal, which lets the last try write off the 450 of one espresso.
  for (const [reason, pin, text] of [
    ['Weg', '111', 'Fehler: PIN: 4–6 Ziffern'],
    ['  ', '1111', 'Fehler: Bitte einen Grund angeben'],
    ['Weg', '2222', 'Fehler: PIN falsch'],
    ['Weg', '1111', 'Abgeschrieben: CHF 4.50 (1 Bon)'],
  ] as const) {
    await visit.writeOff(reason, pin);
    expect(said()).toBe(text);
  }
  expect([shop.cardTabs[0]?.closed, visit.shown.getState().tab]).toEqual([true, null]);
});

test('a card that is given out or written off before the service reports a fault is told as done', async ({
  desk: { shop, visit, ask, order },
}) => {
  await ask('issue', '04FFFFFF');
  // A refusal leaves `issuing` as it is, so the second try needs no new scan.
  shop.failures = [{ kind: 'refuse', path: 'POST /pos/customer-cards', times: 1 }];
  await visit.issue('Lea', 'Frei');
  expect(said()).toMatch(/^Fehler: /);
  // Now the card is made although the answer is a fault. The lookup finds a tab with the same
  // number and holder and takes it for the answer; the fixture's card and this one make two.
  shop.failures = [{ kind: 'fault', path: 'POST /pos/customer-cards', times: 1 }];
  await visit.issue('Lea', 'Frei');
  expect([said(), shop.cardTabs.length]).toEqual(['Karte aktiviert: Lea Frei', 2]);

  await order('espresso');
  await ask('lookup', UID);
  // No tab is found any more after the fault, so the sum and the count come from the tab as it was
  // shown: 450 and 1.
  shop.failures = [{ kind: 'fault', path: '/write-off', times: 1 }];
  await visit.writeOff('Weg', '1111');
  expect(said()).toBe('Abgeschrieben: CHF 4.50 (1 Bon)');
});

test('a card that was given out or written off before the line broke is told as done at the next try', async ({
  desk: { shop, visit, ask, order },
}) => {
  // The answer is lost and the lookup that could clear it up fails too, each once. Only then does
  // the outcome stay open and the guest's card is told as failed.
  const breakLine = (path: string) => {
    shop.failures = [
      { kind: 'lost', path, times: 1 },
      { kind: 'unreachable', path: '/by-uid/', times: 1 },
    ];
  };
  await ask('issue', '04FFFFFF');
  breakLine('POST /pos/customer-cards');
  await visit.issue('Lea', 'Frei');
  expect(said()).toMatch(/^Fehler: Keine Internetverbindung/);
  // The card exists since the first try. Two tabs in all show that it was found again and not made
  // twice.
  await visit.issue('Lea', 'Frei');
  expect([said(), shop.cardTabs.length]).toEqual(['Karte aktiviert: Lea Frei', 2]);

  await order('espresso');
  await ask('lookup', UID);
  breakLine('/write-off');
  await visit.writeOff('Weg', '1111');
  expect(said()).toMatch(/^Fehler: Keine Internetverbindung/);
  await visit.writeOff('Weg', '1111');
  expect(said()).toBe('Abgeschrieben: CHF 4.50 (1 Bon)');
});
