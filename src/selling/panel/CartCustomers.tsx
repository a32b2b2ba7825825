/*
 * Shows up to two entries in the panel: the customer of a phone order and the company that the
 * sale is for. Both are read from the cart store. The cross of an entry writes null back through
 * the store's setter, and the entry goes with the next render. Beneath the company stand the state
 * of its price list and a warning when hasDoubtfulLines finds a line that the discount may wrongly
 * reach.
 */
import { Building2, User, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { isMeasuredLine } from '../../cart/lines/linePrices.ts';
import type { CartState } from '../../cart/store/cartState.ts';
import { activeCustomerPriceList, isLoadedCustomerPriceLine } from '../../cart/store/discountBase.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './CartCustomers.module.css';

/** Whether the company's discount may fall on lines of a ticket that were already sold at its own prices. */
function hasDoubtfulLines(cart: CartState): boolean {
  const list = activeCustomerPriceList(cart);
  // Only a discount marked businessAuto can be in doubt, and only while the active list keeps
  // discounts off its own prices. In every other case the lines need no look.
  if (!list || list.discountOnCustomerPrices || !cart.discount?.businessAuto) return false;
  // One such line is enough for the warning: not from the catalogue, its product on the list, sold
  // by the piece, and not recognised as loaded at the customer price.
  return cart.items.some(
    (line) =>
      !line.catalogLine &&
      list.productIds.has(line.product.id) &&
      !isMeasuredLine(line) &&
      !isLoadedCustomerPriceLine(line, list),
  );
}

function Customer({ onRemove, children }: { onRemove: () => void; children: ReactNode }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <div className={style.customer}>
      <div>{children}</div>
      <IconButton icon={X} label={t('remove')} quiet onPress={onRemove} />
    </div>
  );
}

/** The customer of a phone order and the company that the sale is for. */
export function CartCustomers() {
  const t = useLanguageStore((state) => state.t);
  const phoneCustomer = useCartStore((state) => state.phoneCustomer);
  const businessCustomer = useCartStore((state) => state.businessCustomer);
  const isDelivery = useCartStore((state) => state.fulfillmentType === 'DELIVERY');
  const isDoubtful = useCartStore(hasDoubtfulLines);
  // Taken without a subscription, since the setters are called only on a press and never shape
  // what is drawn.
  const { setPhoneCustomer, setBusinessCustomer } = useCartStore.getState();
  return (
    <>
      {phoneCustomer && (
        <Customer onRemove={() => setPhoneCustomer(null)}>
          <strong>
            <User /> {phoneCustomer.name}
            {phoneCustomer.phone && (
              <>
                {' · '}
                <span className={style.phone}>{phoneCustomer.phone}</span>
              </>
            )}
          </strong>
          {isDelivery && phoneCustomer.address && <span>{phoneCustomer.address}</span>}
        </Customer>
      )}
      {businessCustomer && (
        <Customer onRemove={() => setBusinessCustomer(null)}>
          <strong>
            <Building2 /> {businessCustomer.companyName}
            {(businessCustomer.customerDiscountPct ?? 0) > 0 && ` · -${businessCustomer.customerDiscountPct}%`}
          </strong>
          {businessCustomer.vatId && <span>{`${t('vat_id_short')}: ${businessCustomer.vatId}`}</span>}
          <CustomerPricesStatus />
          {isDoubtful && <span className={style.warning}>{t('customer_prices_loaded_lines_hint')}</span>}
        </Customer>
      )}
    </>
  );
}

/**
 * Says nothing unless there is something to wait for or to retry. Loading is mentioned only while
 * no list is active yet, so a reload behind a usable list stays silent.
 */
function CustomerPricesStatus() {
  const cart = useCartStore();
  const t = useLanguageStore((state) => state.t);
  const status = cart.customerPricesStatus;
  if (status === 'loading' && !activeCustomerPriceList(cart)) return <span>{t('customer_prices_loading')}</span>;
  if (status !== 'failed' && status !== 'cached') return null;
  // The status picks both the CSS class and the text key, for instance "failed" and
  // customer_prices_failed. A further status let through here needs both.
  return (
    <button type="button" className={style[status]} onClick={cart.reloadCustomerPrices}>
      {t(`customer_prices_${status}`)} · {t('customer_prices_retry')}
    </button>
  );
}
