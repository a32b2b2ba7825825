import type { Failure } from '../../demo/requests/failures.ts';
import { addToCart } from '../people/cashier.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** A database, a provider and a deployment fail, each for an hour. For one more it does its work, and reports a fault. */
const FAULTS: Failure[] = [
  { kind: 'fault' },
  { kind: 'refuse', status: 500 },
  { kind: 'refuse', status: 521 },
  { kind: 'page', status: 404 },
];
const HOUR_MS = 3_600_000;
/** Only who pays first notices that something is wrong. */
const LONGEST_WAIT_MS = 500;

/** Takes cash for an espresso. Answers how long its guest waited for the cashier's last tap to be done. */
async function sellEspresso(till: Till): Promise<number> {
  const { register, world, pause } = till;
  const { openPayment, usePaymentStore, handlePay } = register;
  addToCart(till, ['espresso']);
  const booked: string[] = [];
  const close = openPayment({ onClose: () => {}, onSuccess: (orderId) => booked.push(orderId) });
  await pause(1000, 3000);
  const selectedType = usePaymentStore.getState().paymentTypes.find(({ id }) => id === 'pay-cash') ?? null;
  usePaymentStore.setState({ enteredText: '5', selectedType });
  const begin = world.now();
  await handlePay();
  const waitedMs = world.now() - begin;
  if (!booked.length) throw new Error(`The guest is still there: ${usePaymentStore.getState().errorText}`);
  close();
  return waitedMs;
}

/** The service is there, but broken. Guests buy as ever, and afterwards each sale is in the books once. */
export function brokenService(world: World): Story {
  let before = 0;
  let sales = 0;
  return {
    isCalm: true,
    needsRoom: true,
    async live(till) {
      const { shop, signedIn, pause, disk } = till;
      await signedIn();
      before = shop.orders.length;
      // A register that has sold before knows what guests pay with.
      for (; !disk.has('pos_payment_types_cache'); sales += 1) await sellEspresso(till);
      for (const fault of FAULTS) {
        shop.failures = [fault];
        world.note(`the service shows ${fault.kind} ${fault.status ?? 500}`);
        const end = world.now() + HOUR_MS;
        for (let isFirst = true; world.now() < end; isFirst = false) {
          const waitedMs = await sellEspresso(till);
          sales += 1;
          if (!isFirst && waitedMs > LONGEST_WAIT_MS) throw new Error(`A guest waited for ${waitedMs} ms.`);
          await pause(1000, 600_000);
        }
      }
      shop.failures = [];
      const { failed } = till.register.useOfflineQueueStore.getState();
      if (failed.length) throw new Error(`Refused: ${JSON.stringify(failed)}`);
    },
    check({ shop }) {
      const booked = shop.orders.length - before;
      if (booked !== sales) throw new Error(`${booked} bookings of ${sales} sales.`);
    },
  };
}
