import type { Sheet } from '../../demo/printer/paper.ts';
import { addToCart } from '../people/cashier.ts';
import { BAR, RECEIPTS } from '../people/kitchen.ts';
import type { World } from '../register/world.ts';
import type { Story } from '../trial.ts';

const GUESTS = 200;

/**
 * One guest after the other, and nobody ever says "Fertig": the next coffee does. Each sale has opened the drawer, and has
 * its bon at the bar and its receipt.
 */
export function bakeryHour(world: World): Story {
  const numbers: string[] = [];
  return {
    isCalm: true,

    async live(till) {
      const { register, shop, signedIn, pause } = till;
      const { usePaymentStore, openPayment, handlePay, handlePaymentSuccess } = register;
      shop.receiptSettings.openDrawerOnPrint = true;
      register.usePrinterStore.setState({ printers: [RECEIPTS, BAR] });
      await register.setPosReceiptAutoPrintEnabled(true);
      await signedIn();
      for (let guest = 0; guest < GUESTS; guest += 1) {
        addToCart(till, ['espresso', ...Array(world.between(0, 2)).fill('weggli')]);
        const close = openPayment({ onClose: () => {}, onSuccess: handlePaymentSuccess });
        await pause(500, 5000);
        usePaymentStore.setState({ enteredText: '50' });
        await handlePay();
        close();
        numbers.push(String(shop.orders.at(-1)?.orderNumber));
        await pause(500, 10_000);
      }
    },

    check({ printers: { till, bar } }) {
      if (new Set(numbers).size !== GUESTS) throw new Error(`${new Set(numbers).size} guests have paid.`);
      const papersOf = ({ lines }: Sheet) => numbers.filter((number) => lines.join('\n').includes(number)).join();
      for (const [name, { sheets }] of Object.entries({ receipt: till, bon: bar })) {
        const of = sheets.map(papersOf);
        const wrong = numbers.filter((number) => of.filter((each) => each === number).length !== 1);
        if (wrong.length) throw new Error(`No single ${name} for ${wrong}.`);
      }
      if (till.drawerPulses !== GUESTS) throw new Error(`The drawer opened ${till.drawerPulses} times.`);
    },
  };
}
