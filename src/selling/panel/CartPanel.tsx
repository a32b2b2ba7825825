import { CreditCard, Plus, ShoppingCart } from 'lucide-react';
import { useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { collectedMoneyCents } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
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
import { CartLines } from './CartLines.tsx';
import style from './CartPanel.module.css';
import { CartSums } from './CartSums.tsx';
import { CollectedMoney } from './CollectedMoney.tsx';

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
