/*
 * Puts the cart panel together and decides which of its dialogs is open. An empty cart offers
 * manual entry and the actions menu; a filled one shows lines, sums, hints and the keys for what
 * comes next. Money already collected appears in both cases, for a filled cart by way of CartSums.
 * The parts read the cart store themselves, so what is passed down is mainly callbacks. The head
 * and the dialogs stay outside CoveredInBreak.
 */
import { CreditCard, Inbox, Plus, ReceiptText, ShoppingCart, UtensilsCrossed } from 'lucide-react';
import { useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { collectedMoneyCents } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { handlePrintOpenReceipt } from '../../printing/cartSlips/cartSlips.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { handleSaveAsTicket } from '../../tickets/parking/parkTicket.ts';
import { Button } from '../../ui/Button.tsx';
import { FittedText } from '../../ui/FittedText.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Money } from '../../ui/Money.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import type { CartActionsProps, CartActionsView } from '../actions/ActionsMenu.tsx';
import { CartActions } from '../actions/CartActions.tsx';
import { useCustomerCardBooking } from '../actions/useCustomerCardBooking.ts';
import { CoveredInBreak } from '../CoveredInBreak.tsx';
import { CartCustomers } from './CartCustomers.tsx';
import { CartHead } from './CartHead.tsx';
import { CartHints } from './CartHints.tsx';
import { CartLines } from './CartLines.tsx';
import style from './CartPanel.module.css';
import { CartSums } from './CartSums.tsx';
import { CollectedMoney } from './CollectedMoney.tsx';

/**
 * The panel keeps view and onView itself and hands the other action props on to CartActions.
 */
interface CartPanelProps extends Omit<CartActionsProps, 'view' | 'onView'> {
  onCheckout: () => void;
  /** Prints what was ordered so far. */
  onBestellticket: () => Promise<void>;
  /**
   * Gets the position in the cart's items, not the place in the sorted list.
   */
  onEditItem: (index: number) => void;
}

/** For the name of one of so many keys that share a row of 275 px, in the size of its letters. */
function roomOn(keys: number): number {
  // The gaps between the keys are narrower once there are more than four.
  const gap = keys > 4 ? 4 : 6;
  // There is one gap fewer than there are keys, so one is added to the width before it is shared
  // out and taken off each share again. Four keys give (281 / 4 - 6 - 2) / 12, about 5.2; five
  // give (279 / 5 - 4 - 2) / 12, about 4.2.
  return ((275 + gap) / keys - gap - 2) / 12;
}
/**
 * About 4.7, handed to the same room prop of FittedText that roomOn fills for the smaller keys.
 */
const PARK_ROOM = 84 / 18;

/** The cart: its lines, how the total comes about, and what happens with it next. */
export function CartPanel(props: CartPanelProps) {
  const t = useLanguageStore((state) => state.t);
  // Only the yes or no is selected, so the panel itself is not drawn again for every change of a
  // line.
  const isEmpty = useCartStore((state) => !state.items.length);
  // A single value for all dialogs, so two of them can never be open at once. The head, the empty
  // state, the sums and the keys all set it.
  const [view, setView] = useState<CartActionsView | null>(null);
  const openActions = () => setView('menu');
  return (
    <aside className={style.panel} aria-label={t('cart_title')}>
      <CartHead onPickTable={() => setView('tables')} />
      <CoveredInBreak>
        <CartCustomers />
        {isEmpty ? (
          <>
            <EmptyState
              icon={ShoppingCart}
              title={t('cart_empty')}
              hint={t('cart_empty_hint')}
              action={
                <>
                  <Button onPress={() => setView('manualEntry')}>{t('manual_entry')}</Button>
                  <Button icon={Plus} onPress={openActions}>
                    {t('cart_actions')}
                  </Button>
                </>
              }
            />
            <CollectedMoney />
          </>
        ) : (
          <>
            <div className={style.ledger}>
              <CartLines onEditItem={props.onEditItem} />
              <CartSums onDiscount={() => setView('discount')} onTip={props.onTip} />
            </div>
            <CartHints />
            <CartButtons {...props} onActions={openActions} />
          </>
        )}
      </CoveredInBreak>
      <CartActions {...props} view={view} onView={setView} />
    </aside>
  );
}

interface ButtonsProps extends Pick<CartPanelProps, 'onBestellticket' | 'onCheckout'> {
  onActions: () => void;
}

/** What happens with the cart next. At a table, parking is what comes next most often. */
function CartButtons({ onActions, onBestellticket, onCheckout }: ButtonsProps) {
  const t = useLanguageStore((state) => state.t);
  // The total is shown in full, while the checkout key names what is still due: 5000 cents with
  // 2000 collected leave 3000. If more was collected than the total, the key shows zero, never a
  // negative amount.
  const totalCents = useCartStore((state) => state.getGrandTotalCents());
  // What was taken in already is not asked for again.
  const dueCents = Math.max(0, totalCents - useCartStore(collectedMoneyCents));
  // Needs both dine-in and a table number. It moves the park key out of the small row to the large
  // place beside checkout, so that there is exactly one in either case.
  const atTable = useCartStore(({ fulfillmentType, tableNumber }) => fulfillmentType === 'DINE_IN' && !!tableNumber);
  // True if the number of lines differs from the loaded ticket or any line has another quantity
  // than was ordered, such as 3 in the cart and 2 ordered. Without a loaded ticket the length is
  // compared with undefined, which is always news. It only changes the look of the park key.
  const hasNews = useCartStore(
    ({ items, loadedTicketItems }) =>
      items.length !== loadedTicketItems?.length || items.some((line) => line.quantity !== line.orderedPieces),
  );
  const booksToCards = useFeaturesStore((state) => state.features.customerCardTab);
  const { busy, handleSaveToCustomerCard } = useCustomerCardBooking();
  // Must match the keys drawn in the row below, or their names are fitted to the wrong width. The
  // menu, the receipt and the order ticket are always there: 3 at a table without card booking, 5
  // away from one with it.
  const keys = 3 + (atTable ? 0 : 1) + (booksToCards ? 1 : 0);
  const name = (key: string) => <FittedText text={t(key)} room={roomOn(keys)} widest={72} />;
  return (
    <>
      <div className={style.total}>
        <span>{t('total')}</span>
        <Money cents={totalCents} />
      </div>
      <div className={style.keys}>
        <Button stacked icon={Plus} onPress={onActions}>
          {name('cart_actions')}
        </Button>
        {!atTable && (
          <WorkButton stacked icon={Inbox} work={handleSaveAsTicket}>
            {name('park')}
          </WorkButton>
        )}
        <WorkButton stacked icon={ReceiptText} work={handlePrintOpenReceipt}>
          {name('print_receipt')}
        </WorkButton>
        <WorkButton stacked icon={UtensilsCrossed} work={onBestellticket}>
          {name('order_ticket')}
        </WorkButton>
        {booksToCards && (
          <Button stacked icon={CreditCard} busy={busy} onPress={handleSaveToCustomerCard}>
            {name(busy ? 'cc_scan_hint_short' : 'cc_book')}
          </Button>
        )}
      </div>
      <div className={style.next}>
        {atTable && (
          <WorkButton kind={hasNews ? 'soft' : 'secondary'} main work={handleSaveAsTicket}>
            <FittedText text={t('park')} room={PARK_ROOM} widest={100} />
          </WorkButton>
        )}
        <Button kind="primary" main onPress={onCheckout}>
          <span>
            {t('checkout')} <span className={style.due}>{formatChf(dueCents)}</span>
          </span>
        </Button>
      </div>
    </>
  );
}
