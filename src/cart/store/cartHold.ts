import type { Stop } from '../../platform/clock.ts';

/*
 * While something works with the sale in the cart, such as its booking or a card terminal, people cannot change it: what
 * they add meanwhile would be paid by nobody, or be lost with the old sale. What the register itself does goes on.
 */

interface Hold {
  sayWhy: () => void;
}

const holds = new Set<Hold>();

/** Keeps people's changes out of the cart until the answer is called. Whoever tries one hears why. */
export function holdCart(sayWhy: () => void): Stop {
  const hold = { sayWhy };
  holds.add(hold);
  return () => void holds.delete(hold);
}

/** Whether it is kept from people now, without a word to them: for what comes by itself. */
export const isCartHeld = (): boolean => holds.size > 0;

/** Whether people may change the cart now; a no is said. Ask before you go on as if a change were made. */
export function mayChangeCart(): boolean {
  const [hold] = holds;
  hold?.sayWhy();
  return !hold;
}
