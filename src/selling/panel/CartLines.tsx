/*
 * Lists the cart's lines, those with ordered pieces first, and keeps track of which one is open.
 * The open line is remembered by its key together with the items it was chosen for, so that
 * openLineAfter can compare old and new items whenever the cart changes. Rows still get their
 * index in the store, whatever their place in the list.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import type { CartLine } from '../../cart/lines/cartLine.ts';
import { isLoadedOrderLocked } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after } from '../../platform/clock.ts';
import { CartLineRow, INTO_SIGHT, SCROLL_DELAY_MS } from './CartLineRow.tsx';
import style from './CartLines.module.css';
import { openLineAfter } from './openLine.ts';

/** The lines like a receipt: what was ordered at a table comes first. */
export function CartLines({ onEditItem }: { onEditItem: (index: number) => void }) {
  const t = useLanguageStore((state) => state.t);
  const cart = useCartStore();
  const { items } = cart;
  const list = useRef<HTMLUListElement>(null);
  // A ref, because remembering the length must not cause another render. It starts at 0, so a cart
  // that already has lines counts as grown when it is first shown.
  const shownLines = useRef(0);
  const [shown, setShown] = useState<{ items: typeof items; open?: number | undefined }>({ items: [] });
  // Set during the render, so React starts over with the new state before it draws the children.
  // The comparison ends this after one round, since shown.items is then the same array.
  if (shown.items !== items) setShown({ items, open: openLineAfter(shown.open, shown.items, items) });
  const locked = isLoadedOrderLocked(cart);

  const openLine = useCallback((open: number | undefined) => setShown((last) => ({ ...last, open })), []);
  const edit = useCallback(
    (index: number) => {
      // Read from the store at the tap, so the callback does not depend on the items and the rows
      // keep their memo.
      openLine(useCartStore.getState().items[index]?.key);
      onEditItem(index);
    },
    [openLine, onEditItem],
  );

  // An open line comes into sight by itself.
  const hasOpenLine = shown.open !== undefined;
  useEffect(() => {
    const grew = items.length > shownLines.current;
    // Noted before the early return, so that a later change of hasOpenLine alone does not look
    // like a new line.
    shownLines.current = items.length;
    if (!grew || hasOpenLine) return;
    return after(SCROLL_DELAY_MS, () => list.current?.lastElementChild?.scrollIntoView(INTO_SIGHT));
  }, [items.length, hasOpenLine]);

  // A wish for one more of a dish stands beside that dish in the cart.
  const isNew = ({ orderedPieces }: CartLine) => (orderedPieces ? 0 : 1);
  // The entries carry each line's store index through the sort. The sort is stable, so both groups
  // keep the order of the cart.
  const orderedFirst = [...items.entries()].sort(([, one], [, other]) => isNew(one) - isNew(other));
  return (
    <div className={style.lines}>
      {!!orderedFirst[0]?.[1].orderedPieces && <h3 className={style.heading}>{t('cart_ordered')}</h3>}
      <ul ref={list}>
        {orderedFirst.map(([index, line]) => (
          <CartLineRow
            key={line.key}
            line={line}
            index={index}
            locked={locked}
            storedCents={cart.loadedSettle?.lineGrossCents[index] ?? null}
            isOpen={!locked && line.key === shown.open}
            onOpen={openLine}
            onEdit={edit}
          />
        ))}
      </ul>
    </div>
  );
}
