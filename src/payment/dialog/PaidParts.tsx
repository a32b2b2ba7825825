import { Check } from 'lucide-react';
import { type PaymentLeg, splitLegLabel } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { paymentTypeName } from '../../shop/paymentType.ts';
import { Money } from '../../ui/Money.tsx';
import { usePaymentStore } from '../paying/paymentStore.ts';
import style from './PaidParts.module.css';

function Part({ leg }: { leg: PaymentLeg }) {
  const t = useLanguageStore((state) => state.t);
  const paymentTypes = usePaymentStore((state) => state.paymentTypes);
  const type = paymentTypes.find(({ name }) => name === leg.paymentTypeName);
  const paymentTypeLabel = type ? paymentTypeName(type, paymentTypes, t) : leg.paymentTypeName;
  const tip = leg.terminalTipCents ? ` (+ ${t('receipt_tip')} ${formatChf(leg.terminalTipCents)})` : '';
  return (
    <li>
      <Check />
      <span>{splitLegLabel({ ...leg, paymentTypeName: paymentTypeLabel }) + tip}</span>
      <Money cents={leg.amountCents} />
    </li>
  );
}

/** What the guests of a split payment have paid, in sight however many payment types there are. */
export function PaidParts() {
  const t = useLanguageStore((state) => state.t);
  const paidSplitLegs = usePaymentStore((state) => state.paidSplitLegs);
  if (!paidSplitLegs.length) return null;
  return (
    <ul className={style.parts} aria-label={t('paid')}>
      {paidSplitLegs.map((leg, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: parts may be alike, and are only shown
        <Part key={index} leg={leg} />
      ))}
    </ul>
  );
}
