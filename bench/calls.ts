/*
 * Measures how long a slow browser takes from the router's ring until the card with the caller's
 * number is drawn, beside a bare request for the same look-up. `openRegister` signs in once and
 * installs an observer that reports the text of the card back through the exposed `cardIsDrawn`.
 * Each run puts its own function into that variable before it rings, so the report reaches the run
 * that is waiting.
 */
import { ROUTER_ADDRESS } from '../demo/calls/router.ts';
import type { Figure } from './figure.ts';
import { openSlowPage } from './slowPage.ts';

let slow: Awaited<ReturnType<typeof openSlowPage>>;
let lastNumber = 525_550_000;
let cardIsDrawn = (_text: string) => {};

const nextPhone = (): string => {
  // Counts up so that no call repeats a number: the first is "0525550001". A run can thus tell its
  // own card from one still shown for the call before.
  lastNumber += 1;
  return `0${lastNumber}`;
};

async function openRegister(): Promise<void> {
  slow = await openSlowPage({ pos_locationId: 'sonnegg', pos_fritz_enabled: '1', pos_fritz_ip: ROUTER_ADDRESS });
  const { page, service } = slow;
  // The arrow reads the variable at each call; handing over `cardIsDrawn` itself would tie the
  // page to the empty function for good.
  await page.exposeFunction('cardIsDrawn', (text: string) => cardIsDrawn(text));
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByText('Warenkorb ist leer').waitFor();
  // A ring before the register listens would reach nobody, and the first run would wait for ever.
  while (!service.router.listeners()) await page.waitForTimeout(50);
  await page.evaluate(() => {
    const tell = (globalThis as unknown as { cardIsDrawn: (text: string) => void }).cardIsDrawn;
    const watch = new MutationObserver(() => {
      const card = document.querySelector('[aria-label="Eingehender Anruf"]');
      // The frame callback runs before the browser paints and the timeout after it, so the report
      // comes when the card is drawn and not merely in the document.
      if (card) requestAnimationFrame(() => setTimeout(() => tell(card.textContent ?? '')));
    });
    watch.observe(document.body, { subtree: true, childList: true, characterData: true });
  });
}

export const caller: Figure = {
  name: 'From the router\'s "RING" to the drawn card of the caller, in a slow browser',
  runs: 30,
  prepare: openRegister,
  run: () =>
    new Promise<void>((resolve) => {
      const phone = nextPhone();
      cardIsDrawn = (text) => {
        if (text.includes(phone)) resolve();
      };
      slow.service.router.ring(phone);
    }),
  peer: {
    name: 'the bare look-up there',
    run: () =>
      slow.page.evaluate(
        async ({ phone, token = '' }) => {
          const headers = { Authorization: `Bearer ${token}` };
          const answer = await fetch(`/service/pos/caller/resolve?phone=${phone}&log=1`, { headers });
          if (!answer.ok) throw new Error(`The look-up was refused: ${answer.status}`);
          await answer.json();
        },
        { phone: nextPhone(), token: Object.keys(slow.service.shop.sessions).at(-1) },
      ),
  },
  finish: () => slow.close(),
};
