import { takeMoney } from '../people/cashier.ts';
import { bookedAs, planSale, type Sale, several, sumOf } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

interface CardSale {
  sale: Sale;
  /** Rappen. */
  giftCards: number[];
  punchCards: number;
}

/** A guest who has paid is not asked again, although the register died before it said so. */
const isTaken = ({ register, shop }: Till, { sale }: CardSale): boolean =>
  !!sale.doneAt || bookedAs(shop, sale).length > 0 || [...sale.keys].some(register.isWaiting);

/**
 * Guests pay for gift and punch cards. Whatever happens between the payment and the paper, each gift card has one code,
 * and somebody has it on paper or has read it.
 */
export function soldCards(world: World): Story {
  const { between, chance } = world;
  const sales = several(world, 1, 3, (): CardSale => {
    const giftCards = several(world, 0, 2, () => between(1, 50) * 100);
    return {
      sale: { ...planSale(world), ordered: undefined },
      giftCards,
      punchCards: giftCards.length ? between(0, 1) : 1,
    };
  });
  const hasPrinter = chance(0.7);
  const read = new Set<string>();
  let givenUp = 0;

  /** Staff read what the register says, and write codes down. */
  function readMessages({ register }: Till): void {
    for (const { id, text, buttons } of register.useNoticeStore.getState().alerts) {
      world.note(text.slice(0, 200));
      for (const [code] of text.matchAll(/\b(GS|PC)-\w+/g)) read.add(code);
      if (text.includes('Mehrfachkarte über')) givenUp += 1;
      register.pressAlertButton(id, buttons[0]);
    }
  }

  function begin({ register }: Till): void {
    const printer = { id: 'p', type: 'network' as const, name: 'Theke', address: 'till', isReceiptPrinter: true };
    register.usePrinterStore.setState({ printers: hasPrinter ? [printer] : [] });
    register.startPendingGiftCardWatch();
  }

  return {
    // Without a disk nothing remembers what a guest has paid for.
    needsRoom: true,

    async live(till) {
      const { register, pause, signedIn } = till;
      await signedIn();
      begin(till);
      await register.useOfflineQueueStore.getState().load();
      for (const planned of sales)
        while (!isTaken(till, planned)) {
          await pause(0, 60000);
          await signedIn();
          readMessages(till);
          register.useCartStore.getState().clearCart();
          for (const cents of planned.giftCards) {
            register.sellGiftCard(cents, { expiryMonths: 6, description: null });
            await pause(10, 2000);
          }
          const about = { label: 'Kaffee', totalUses: 10, customerName: null, phone: null };
          if (planned.punchCards) register.sellPunchCard(40, about);
          await takeMoney(
            till,
            [],
            (key) => planned.sale.keys.add(key),
            () => {
              planned.sale.doneAt = world.now();
            },
          );
          await pause(0, 20000);
          readMessages(till);
        }
    },

    async endDay(till) {
      const { disk, pause, signedIn } = till;
      await signedIn();
      // A sale begins before the register could look after what is left.
      const { setDialogOpen } = till.register.useOpenDialogsStore.getState();
      setDialogOpen('payment', true);
      begin(till);
      await pause(1000, 60000);
      setDialogOpen('payment', false);
      const left = () => disk.get('giftcard_issue_pending_v1') ?? '[]';
      for (let minutes = 0; left() !== '[]'; minutes += 1) {
        if (minutes > 60) throw new Error(`Still open: ${left()}`);
        await pause(60000, 60000);
        readMessages(till);
      }
    },

    check({ shop, printers }) {
      const papers = printers.till.sheets.flatMap(({ lines }) => lines);
      const hasReached = (code: string) => read.has(code) || papers.includes(code);
      for (const { sale, giftCards } of sales) {
        const orders = bookedAs(shop, sale);
        if (orders.length !== 1) throw new Error(`A sale of cards is ${orders.length} times in the books.`);
        const cards = shop.vouchers.filter(({ orderId }) => orderId === orders[0]?.id);
        const values = cards.map(({ discountValue }) => discountValue);
        if (cards.length !== giftCards.length || sumOf(values) !== sumOf(giftCards))
          throw new Error(`Paid were gift cards for ${giftCards}, and there are some for ${values}.`);
        const unseen = cards.find(({ code }) => !hasReached(code));
        if (unseen) throw new Error(`Nobody has the gift card ${unseen.code}.`);
      }
      const paid = sumOf(sales.map(({ punchCards }) => punchCards));
      const reached = shop.punchCards.filter(({ code }) => hasReached(code)).length;
      if (shop.punchCards.length > paid || reached + givenUp < paid)
        throw new Error(`${paid} punch cards were paid, ${shop.punchCards.length} made, and ${reached} handed out.`);
    },
  };
}
