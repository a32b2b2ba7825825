import { CreditCard, Plus, ShoppingCart } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { collectedMoneyCents } from '../../cart/collected/paymentLegs.ts';
import { isLoadedOrderLocked } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { after } from '../../platform/clock.ts';
import { handlePrintOpenReceipt } from '../../printing/cartSlips/cartSlips.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { handleSaveAsTicket } from '../../tickets/parking/parkTicket.ts';
import { Button } from '../../ui/Button.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Money } from '../../ui/Money.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import type { CartActionsProps, CartActionsView } from '../actions/ActionsMenu.tsx';
import { CartActions } from '../actions/CartActions.tsx';
import { useCustomerCardBooking } from '../actions/useCustomerCardBooking.ts';
import { CoveredInBreak } from '../CoveredInBreak.tsx';
import { useSellingStore } from '../sellingStore.ts';
import { CartCustomers } from './CartCustomers.tsx';
import { CartHead } from './CartHead.tsx';
import { CartLineRow } from './CartLineRow.tsx';
import style from './CartPanel.module.css';
import { CartSums } from './CartSums.tsx';
import { CollectedMoney } from './CollectedMoney.tsx';

/** Long enough for the new line to be drawn. */
const SCROLL_DELAY_MS = 80;

interface CartPanelProps extends Omit<CartActionsProps, 'view' | 'onView'> {
  onCheckout: () => void;
  /** Prints what was ordered so far. */
  onBestellticket: () => Promise<void>;
  onEditItem: (index: number) => void;
}

/** The cart: its lines, how the total comes about, and what happens with it next. */
export function CartPanel(props: CartPanelProps) {
  const t = useLanguageStore((state) => state.t);
  const isEmpty = useCartStore((state) => !state.items.length);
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
            <CartButtons {...props} onActions={openActions} />
          </>
        )}
      </CoveredInBreak>
      <CartActions {...props} view={view} onView={setView} />
    </aside>
  );
}

function CartLines({ onEditItem }: Pick<CartPanelProps, 'onEditItem'>) {
  const cart = useCartStore();
  const { items } = cart;
  const list = useRef<HTMLUListElement>(null);
  const shownLines = useRef(0);
  const locked = isLoadedOrderLocked(cart);
  useEffect(() => {
    const grew = items.length > shownLines.current;
    shownLines.current = items.length;
    if (!grew) return;
    return after(SCROLL_DELAY_MS, () =>
      list.current?.lastElementChild?.scrollIntoView({ block: 'nearest', behavior: 'smooth' }),
    );
  }, [items.length]);
  return (
    <ul ref={list} className={style.lines}>
      {items.map((line, index) => (
        <CartLineRow
          key={line.key}
          line={line}
          index={index}
          locked={locked}
          storedCents={cart.loadedSettle?.lineGrossCents[index] ?? null}
          onEdit={onEditItem}
        />
      ))}
    </ul>
  );
}

function CartButtons({
  onActions,
  onBestellticket,
  onCheckout,
}: Pick<CartPanelProps, 'onBestellticket' | 'onCheckout'> & { onActions: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const totalCents = useCartStore((state) => state.getGrandTotalCents());
  // What was taken in already is not asked for again.
  const dueCents = Math.max(0, totalCents - useCartStore(collectedMoneyCents));
  const booksToCards = useFeaturesStore((state) => state.features.customerCardTab);
  const { busy, handleSaveToCustomerCard } = useCustomerCardBooking();
  const checking = useSellingStore(({ checkout }) => checkout === 'checking');
  return (
    <>
      <div className={style.total}>
        <span>{t('total')}</span>
        <Money cents={totalCents} />
      </div>
      <div className={style.buttons}>
        <Button icon={Plus} onPress={onActions}>
          {t('cart_actions')}
        </Button>
        <WorkButton work={handleSaveAsTicket}>{t('park')}</WorkButton>
        {booksToCards && (
          <Button wide icon={CreditCard} busy={busy} onPress={handleSaveToCustomerCard}>
            {t(busy ? 'cc_scan_hint_short' : 'cc_book')}
          </Button>
        )}
        <WorkButton work={handlePrintOpenReceipt}>{t('print_receipt')}</WorkButton>
        <WorkButton work={onBestellticket}>{t('order_ticket')}</WorkButton>
        <Button kind="primary" main wide busy={checking} onPress={onCheckout}>
          {t('checkout')} {formatChf(dueCents)}
        </Button>
      </div>
    </>
  );
}
