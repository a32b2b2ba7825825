import { useLanguageStore } from '../i18n/languageStore.ts';
import { underHeadings } from '../printing/layouts/courses.ts';
import type { OrderLine } from '../service/orders/orderRecord.ts';
import { Money } from '../ui/Money.tsx';
import style from './OrderLines.module.css';

/** The lines of an order; those of each course under its own heading, those without a course last. */
export function OrderLines({ items }: { items: readonly OrderLine[] }) {
  const t = useLanguageStore((state) => state.t);
  return underHeadings([...items], t).map(([heading, lines]) => (
    <ul key={heading}>
      {heading && <li className={style.course}>{heading}</li>}
      {lines.map((line, index) => (
        <OrderRow
          // biome-ignore lint/suspicious/noArrayIndexKey: lines may lack an id, and are only shown
          key={index}
          amount={`${line.quantity ?? 1}x`}
          name={line.productName ?? ''}
          details={[line.optionsText]}
          cents={line.lineGrossCents || (line.lineSubtotalCents ?? 0) + (line.lineTaxCents ?? 0)}
        />
      ))}
    </ul>
  ));
}

interface RowProps {
  amount: string;
  name: string;
  /** Each on a line of its own; empty ones are left out. */
  details: readonly (string | null | undefined)[];
  cents?: number;
}

export function OrderRow({ amount, name, details, cents }: RowProps) {
  return (
    <li className={style.row}>
      <b>{amount}</b>
      <span>
        {name}
        {/* biome-ignore lint/suspicious/noArrayIndexKey: details may repeat, and are only shown */}
        {details.map((detail, at) => detail && <small key={at}>{detail}</small>)}
      </span>
      {cents !== undefined && <Money cents={cents} />}
    </li>
  );
}
