/*
 * Lists the amounts that lead to the total, followed by the money already collected. A loaded
 * order with a summary brings its own rows, and these take the place of the discount, net, tax and
 * rounding rows calculated from the cart. Tip and redeemed points are shown either way. The chips
 * lead back to the discount and the tip through the callbacks of the parent.
 */
import clsx from 'clsx';
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { redeemedPointsCents } from '../../cart/redeemedPoints.ts';
import { discountExcludesCustomerPriceLines } from '../../cart/store/discountBase.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { Money } from '../../ui/Money.tsx';
import style from './CartSums.module.css';
import { CollectedMoney } from './CollectedMoney.tsx';

/** "-CHF 4.50" for what is taken off. */
const SignedMoney = ({ cents }: { cents: number }) =>
  cents < 0 ? <Money cents={-cents} sign="-" tone="success" /> : <Money cents={cents} />;

/**
 * The amount comes in as children, so that a row can hold more than a number, as the points row
 * does with its remove button.
 */
function Row({ label, className, children }: { label: string; className?: string | undefined; children: ReactNode }) {
  return (
    <div className={clsx(style.row, className)}>
      <span>{label}</span>
      {children}
    </div>
  );
}

interface Props {
  onDiscount: () => void;
  onTip: () => void;
}

/** How the total comes about. */
export function CartSums({ onDiscount, onTip }: Props) {
  // Subscribes to the whole store, because the getters below calculate from many of its fields and
  // have to run again after any change.
  const cart = useCartStore();
  const t = useLanguageStore((state) => state.t);
  const { discount, tipCents, vPointsRedeem } = cart;
  // Without a summary the rows are worked out from the cart. Each calculated row asks for this
  // first, so that no amount is listed twice.
  const order = cart.getLoadedOrderSummary();
  // A positive number for what is taken off, so the row negates it: 450 goes in as -450 and is
  // shown with a minus. The chip, by contrast, names the discount as it was set, for instance 10%.
  const discountCents = cart.getDiscountCents();
  // Can go either way. A plus is put before a positive difference, and a difference of zero gets
  // no row.
  const roundingCents = cart.getRoundingDiffCents();

  const removePoints = () => {
    // Once a card was charged, the points stay in the sale and only a notice appears, as taking
    // them out would change the amount after the payment.
    if (cart.chargedCard) showAlert(t('pay_vpoints'), t('payment_already_charged_rebook'));
    else cart.setVPointsRedeem(null);
  };

  // The payable row of a loaded order is left out of the list. A hint of a row is put behind its
  // label after an ellipsis, so "1234" ends it with "…1234".
  return (
    <>
      <div className={style.sums}>
        {order?.rows
          .filter(({ key }) => key !== 'payable')
          .map(({ key, cents, hint }) => (
            <Row key={key} label={t(`loaded_order_row_${key}`) + (hint ? ` …${hint}` : '')}>
              <SignedMoney cents={cents} />
            </Row>
          ))}
        {!order && discountCents > 0 && (
          <Row
            label={
              t('discount') +
              (discountExcludesCustomerPriceLines(cart) ? ` (${t('discount_without_customer_prices')})` : '')
            }
          >
            <SignedMoney cents={-discountCents} />
          </Row>
        )}
        {(discount || tipCents > 0) && (
          <div className={style.chips}>
            {discount && (
              <button type="button" onClick={onDiscount}>
                {t('discount')}:{' '}
                {discount.type === 'PERCENTAGE' ? `${discount.value}%` : formatChf(discount.amountCents)}
              </button>
            )}
            {tipCents > 0 && (
              <button type="button" onClick={onTip}>
                {t('tip')} {formatChf(tipCents)}
              </button>
            )}
          </div>
        )}
        {/* The discount is off already: from here on, everything adds up to the total. */}
        {!order && (
          <Row label={t('net_subtotal')}>
            <Money cents={cart.getNetSubtotalCents()} />
          </Row>
        )}
        {!order &&
          cart.getTaxBreakdown().map(({ rate, taxCents }) => (
            <Row key={rate} label={`${t('tax')} ${rate}%`}>
              <Money cents={taxCents} />
            </Row>
          ))}
        {!order && roundingCents !== 0 && (
          <Row label={t('rounding')}>
            <span>{(roundingCents > 0 ? '+' : '') + formatChf(roundingCents)}</span>
          </Row>
        )}
        {tipCents > 0 && (
          <Row label={t('tip')} className={style.tip}>
            <Money cents={tipCents} sign="+ " />
          </Row>
        )}
        {vPointsRedeem && (
          <Row label={t('pay_vpoints')} className={style.points}>
            <Money cents={redeemedPointsCents(cart)} sign="-" />
            <button type="button" aria-label={`${t('pay_vpoints')}: ${t('remove')}`} onClick={removePoints}>
              <X />
            </button>
          </Row>
        )}
      </div>
      <CollectedMoney />
    </>
  );
}
