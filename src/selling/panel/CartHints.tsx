/*
 * Draws one of two things below the sums, depending on whether the cart holds a locked loaded
 * order. A locked order explains why its lines stay as they are and what stands in the way of
 * settling it. Any other cart gets its promotion hints, each of which folds open by itself.
 */
import { ChevronDown, ChevronUp, Gift } from 'lucide-react';
import { useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { ticketPromoTotalCents } from '../../cart/loaded/ticketPromotionGuards.ts';
import { freeItemPromoCartHint } from '../../cart/store/cartPromotions.ts';
import { isLoadedOrderLocked } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { settleBlockMessageKey } from '../../service/orders/payable.ts';
import style from './CartHints.module.css';

/** What the cashier has to know about the amount before it is charged. */
export function CartHints() {
  const cart = useCartStore();
  const t = useLanguageStore((state) => state.t);
  if (isLoadedOrderLocked(cart)) {
    // The reason and the missing summary are checked apart from each other, so both texts can
    // stand here together.
    const blockReason = cart.getSettleBlockReason();
    return (
      <div className={style.order}>
        <p>{t('loaded_order_locked_hint')}</p>
        {blockReason && <p className={style.refused}>{t(settleBlockMessageKey(blockReason))}</p>}
        {!cart.getLoadedOrderSummary() && <p>{t('loaded_order_no_payable_hint')}</p>}
      </div>
    );
  }
  const freeItems = freeItemPromoCartHint(cart, t);
  // Counted in cents and formatted only for the text. A sum of zero brings no hint.
  const ticketPromoCents = ticketPromoTotalCents(cart.items);
  return (
    <div className={style.promotions}>
      {freeItems && <PromotionHint text={freeItems} />}
      {ticketPromoCents > 0 && (
        <PromotionHint text={t('promotion_ticket_lines_hint', { amount: formatFrancs(ticketPromoCents) })} />
      )}
    </div>
  );
}

/** One calm line; a tap shows the whole text above what stands below. */
function PromotionHint({ text }: { text: string }) {
  // Kept in each hint, so opening one leaves the other as it is.
  const [isOpen, setOpen] = useState(false);
  return (
    <button type="button" className={style.promotion} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
      <Gift />
      <span>{text}</span>
      {isOpen ? <ChevronUp /> : <ChevronDown />}
    </button>
  );
}
