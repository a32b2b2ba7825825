import type { CartLine } from '../lines/cartLine.ts';
import { calculateItemPrice } from '../lines/linePrices.ts';
import type { CartAccess, LineQuestions } from './cartActions.ts';
import { withAdded, withEdited } from './enteredLines.ts';
import { repriceCart } from './repricing.ts';

const costOf = (lines: CartLine[]): number => lines.reduce((sum, line) => sum + calculateItemPrice(line), 0);

/** Whoever enters a line is told what the cart will charge for it. So the cart is tried out with that line. */
export const linePreview = ({ getState }: CartAccess): LineQuestions => ({
  previewPrice: (product, entered, key) => {
    const cart = getState();
    const edited = cart.items.find((line) => line.key === key);
    const items = edited ? withEdited(cart, edited, product, entered) : withAdded(cart, product, entered);
    const { changes } = repriceCart({ ...cart, items }, false, { regular: null, freeItems: null });
    const priced = (changes.items ?? items).filter((_, index) => !cart.items.includes(items[index] as CartLine));
    // Pieces that come to an equal line cost what it then costs more.
    const joined = edited ? [] : cart.items.filter((line) => !items.includes(line));
    return costOf(priced) - costOf(joined);
  },
});
