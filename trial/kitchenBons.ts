import { addToCart, takeMoney } from './cashier.ts';
import type { Trouble } from './printers.ts';
import { several } from './sale.ts';
import type { Till } from './till.ts';
import type { Story } from './trial.ts';
import type { World } from './world.ts';

const KITCHEN = { id: 'k', type: 'network' as const, name: 'Küche', address: 'kitchen', categoryIds: ['warme-kueche'] };
const BAR = { id: 'b', type: 'network' as const, name: 'Bar', address: 'bar', categoryIds: ['heissgetraenke'] };
const TROUBLES: (Trouble | undefined)[] = [undefined, undefined, undefined, 'off', 'busy', 'slow', 'paperOut'];
/** No job takes longer while there is a host. */
const PRINTED_MS = 60_000;

interface Order {
  /** By it the paper is recognised. */
  guest: string;
  wants: { kitchen: boolean; bar: boolean };
  /** Printers that staff were told of, and at which nobody tried again. */
  toldOf: string[];
  /** "interrupted": the register died before all was printed. */
  state: 'open' | 'interrupted' | 'done';
}

/** Printers fail and recover, each at its own time; none is switched off while somebody is connected to it. */
async function playTroubles({ printers, pause, world }: Till, isOver: () => boolean): Promise<void> {
  while (!isOver()) {
    await pause(1000, 120_000);
    const printer = world.chance(0.5) ? printers.kitchen : printers.bar;
    const trouble = TROUBLES[world.between(0, TROUBLES.length - 1)];
    if (trouble === 'off' && printer.connection) continue;
    printer.setTrouble(trouble);
  }
}

async function untilPrinted({ host, pause }: Till): Promise<void> {
  let before: number;
  do {
    before = host.returns;
    await pause(PRINTED_MS, PRINTED_MS);
  } while (host.isAway || host.returns !== before);
}

/** Answers the alerts about printers that failed, until none is left. */
async function answerAlerts(order: Order, till: Till): Promise<void> {
  const { register, world } = till;
  const { useNoticeStore, pressAlertButton } = register;
  const alertOf = () => useNoticeStore.getState().alerts.find(({ title }) => title === 'Drucken fehlgeschlagen');
  for (let alert = alertOf(); alert; alert = alertOf()) {
    const [close, retry] = alert.buttons;
    const isGivenUp = world.chance(0.2);
    if (isGivenUp)
      order.toldOf.push(...[KITCHEN, BAR].map(({ name }) => name).filter((name) => alert?.text.includes(name)));
    pressAlertButton(alert.id, isGivenUp ? close : retry);
    await untilPrinted(till);
  }
}

/**
 * Guests buy at the counter. Each dish comes out in the kitchen once and each drink at the bar, or staff were told which
 * printer it was.
 */
export function kitchenBons(world: World): Story {
  const orders = several(world, 2, 5, (): Order => {
    const kitchen = world.chance(0.7);
    const bar = !kitchen || world.chance(0.7);
    return { guest: `Gast ${world.random()}`, wants: { kitchen, bar }, toldOf: [], state: 'open' };
  });

  async function serve(order: Order, till: Till): Promise<void> {
    const { register, signedIn, pause } = till;
    const { useCartStore, handlePaymentSuccess, handleReceiptDone } = register;
    const cart = useCartStore.getState;
    await signedIn();
    if (!cart().items.length)
      addToCart(till, [...(order.wants.kitchen ? ['tagessuppe'] : []), ...(order.wants.bar ? ['espresso'] : [])]);
    for (const at of cart().items.keys()) cart().updateItemNote(at, order.guest);
    let isPaid = false;
    await takeMoney(
      till,
      [],
      () => {},
      (orderId, info) => {
        isPaid = true;
        order.state = 'interrupted';
        handlePaymentSuccess(orderId, info);
      },
    );
    if (!isPaid) return pause(2000, 40000);
    await untilPrinted(till);
    await answerAlerts(order, till);
    handleReceiptDone();
    order.state = 'done';
  }

  return {
    async live(till) {
      till.register.usePrinterStore.setState({ printers: [KITCHEN, BAR] });
      let isOver = false;
      void playTroubles(till, () => isOver);
      for (const order of orders) while (order.state === 'open') await serve(order, till);
      isOver = true;
    },

    check({ printers }) {
      for (const name of ['kitchen', 'bar'] as const) {
        printers[name].setTrouble();
        const papers = printers[name].sheets.map(({ lines }) => lines.join('\n'));
        for (const { guest, wants, toldOf, state } of orders) {
          const count = papers.filter((paper) => paper.includes(guest)).length;
          const wasTold = toldOf.includes(name === 'kitchen' ? KITCHEN.name : BAR.name);
          const least = wants[name] && state === 'done' && !wasTold ? 1 : 0;
          if (count < least || count > Number(wants[name]))
            throw new Error(`${guest} has ${count} bons from the ${name} (${state}, told of "${toldOf}").`);
        }
      }
    },
  };
}
