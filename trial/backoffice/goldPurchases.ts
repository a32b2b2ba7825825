import type { Purchase } from '../../src/backoffice/purchases/purchase.ts';
import { agreeing } from '../people/cashier.ts';
import { several, sumOf } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** By then whatever was sent has reached the service. */
const SURELY_ARRIVED_MS = 90_000;

/**
 * People sell their old gold at two registers, and some want it back, which both try to settle. The cashiers press again as
 * long as nobody says what became of it, and after a restart look into the list first: each purchase and each cancellation
 * is booked once, and the drawer agrees.
 */
export function goldPurchases(world: World): Story {
  let sellers = 0;
  const planned = several(world, 1, 4, () => ({
    sellerName: `Verkäufer ${++sellers}`,
    grossGrams: String(world.between(1, 250) / 10),
    wantsItBack: world.chance(0.5),
    isBeside: world.chance(0.4),
  }));

  /** What the list says of this seller, as soon as it can be loaded. */
  async function lookUp({ register, pause, signedIn }: Till, sellerName: string): Promise<Purchase | undefined> {
    for (;;) {
      await signedIn();
      const visit = register.createPurchasesVisit();
      visit.type(sellerName);
      while (!visit.list.getState().items && !visit.list.getState().failed) await pause(100, 1000);
      const { items } = visit.list.getState();
      if (items) return items[0];
      await pause(1000, 10000);
    }
  }

  async function buy(till: Till, { sellerName, grossGrams }: (typeof planned)[number]): Promise<void> {
    const { store, load, resetDraft } = till.register.createPurchasesVisit();
    // Without the prices of the day, nobody is offered to buy.
    for (await load(); !store.getState().metalPrices; await load()) {
      await till.pause(500, 20000);
      await till.signedIn();
    }
    resetDraft();
    const { draft } = store.getState();
    const [row] = draft?.store.getState().rows ?? [];
    if (!draft || !row) return;
    draft.typeSeller({ sellerName, sellerStreet: 'Seestrasse 9', sellerCity: 'Rapperswil' });
    draft.typeRow(row.key, { description: 'Kette', grossGrams, fineness: '333' });
    while (store.getState().draft) {
      await till.signedIn();
      await agreeing(till, Promise.all([draft.submitPurchase(), world.chance(0.3) && draft.submitPurchase()]));
      await till.pause(500, 20000);
    }
  }

  /** Until the list says that it is done, whoever did it. */
  async function giveBack(till: Till, sellerName: string): Promise<void> {
    const { store, beginCancelling } = till.register.createPurchasesVisit();
    for (;;) {
      const bought = await lookUp(till, sellerName);
      if (bought?.status === 'CANCELLED') return;
      if (bought && !store.getState().cancellation) beginCancelling(bought);
      const { cancellation } = store.getState();
      cancellation?.type('tritt zurück');
      await agreeing(till, Promise.all([cancellation?.doCancel(), cancellation?.doCancel()]));
      await till.pause(500, 30000);
    }
  }

  async function serve(till: Till, atSecond: boolean): Promise<void> {
    await till.pause(SURELY_ARRIVED_MS, 2 * SURELY_ARRIVED_MS);
    for (const each of planned)
      if (each.isBeside === atSecond && !(await lookUp(till, each.sellerName))) await buy(till, each);
    for (const { sellerName, wantsItBack } of planned) if (wantsItBack) await giveBack(till, sellerName);
  }

  return {
    setUp({ shop }) {
      shop.features.jewelryMode = true;
      for (const { permissions } of shop.staff) permissions['pos.purchases'] = true;
    },

    live: (till) => serve(till, false),
    liveBeside: (till) => serve(till, true),

    check({ shop }) {
      const kept = planned.flatMap(({ sellerName, wantsItBack }) => {
        const booked = shop.purchases.filter((one) => one.sellerName === sellerName);
        const states = booked.map(({ status }) => status).join();
        if (states !== (wantsItBack ? 'CANCELLED' : 'PAID')) throw new Error(`${sellerName}: ${states || 'nothing'}`);
        return wantsItBack ? [] : booked;
      });
      const paidOut = -sumOf(shop.cashBook.map(({ purchaseId, amountCents }) => (purchaseId ? amountCents : 0)));
      const owed = sumOf(kept.map(({ totalCents }) => totalCents));
      if (paidOut % 5) throw new Error(`No drawer gives ${paidOut}.`);
      if (paidOut !== owed) throw new Error(`${paidOut} left the drawer for gold of ${owed}.`);
    },
  };
}
