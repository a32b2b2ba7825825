import { overpaidCents, type PaymentLeg, splitLegLabel } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, formatFrancs } from '../../money.ts';
import { paymentTypeName } from '../../shop/paymentType.ts';
import { Money } from '../../ui/Money.tsx';
import { usePaymentAmounts, usePaymentStore } from '../paying/paymentStore.ts';
import style from './SplitSection.module.css';

function Leg({ leg }: { leg: PaymentLeg }) {
  const t = useLanguageStore((state) => state.t);
  const paymentTypes = usePaymentStore((state) => state.paymentTypes);
  const type = paymentTypes.find(({ name }) => name === leg.paymentTypeName);
  const paymentTypeLabel = type ? paymentTypeName(type, paymentTypes, t) : leg.paymentTypeName;
  const tip = leg.terminalTipCents ? ` (+ ${t('receipt_tip')} ${formatChf(leg.terminalTipCents)})` : '';
  return (
    <li>
      <span>{splitLegLabel({ ...leg, paymentTypeName: paymentTypeLabel }) + tip}</span>
      <Money cents={leg.amountCents} />
    </li>
  );
}

/** The parts of a split payment, and what is left. */
export function SplitSection() {
  const t = useLanguageStore((state) => state.t);
  const paidSplitLegs = usePaymentStore((state) => state.paidSplitLegs);
  const { openCents, legsCents } = usePaymentAmounts();
  const excessCents = overpaidCents(openCents);
  return (
    <>
      {openCents > 0 && <p className={style.hint}>{t('split_leg_hint')}</p>}
      <ul className={style.legs}>
        {paidSplitLegs.map((leg, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: legs are only ever added
          <Leg key={index} leg={leg} />
        ))}
        {openCents > 0 && (
          <li className={style.open}>
            <span>{t('remaining')}</span>
            <Money cents={openCents} />
          </li>
        )}
        {openCents <= 0 && !excessCents && (
          <li className={style.paid}>
            <span>{t('paid')}</span>
            <Money cents={legsCents} />
          </li>
        )}
        {excessCents > 0 && (
          <li className={style.excess}>{t('legs_overpaid_label', { amount: formatFrancs(excessCents) })}</li>
        )}
      </ul>
    </>
  );
}
