import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { Money } from '../../ui/Money.tsx';
import style from './OrderDetail.module.css';

/** The lines of an order; those of each course under its own heading, those without a course last. */
export function OrderLines({ items }: { items: readonly OrderLine[] }) {
  const t = useLanguageStore((state) => state.t);
  const courses = [...new Set(items.map(({ course }) => course || Number.POSITIVE_INFINITY))].sort((a, b) => a - b);
  return (
    <ul>
      {courses.map((course) => [
        Number.isFinite(course) && (
          <li key={course} className={style.course}>{`--- ${course}. ${t('receipt_course')} ---`}</li>
        ),
        ...items
          .filter((line) => (line.course || Number.POSITIVE_INFINITY) === course)
          // biome-ignore lint/suspicious/noArrayIndexKey: lines may lack an id, and are only shown
          .map((line, index) => <Line key={`${course}/${index}`} line={line} />),
      ])}
    </ul>
  );
}

function Line({ line }: { line: OrderLine }) {
  const cents = line.lineGrossCents || (line.lineSubtotalCents ?? 0) + (line.lineTaxCents ?? 0);
  return (
    <li className={style.line}>
      <b>{`${line.quantity ?? 1}x`}</b>
      <span>
        {line.productName}
        {line.optionsText && <small>{line.optionsText}</small>}
      </span>
      <Money cents={cents} />
    </li>
  );
}
