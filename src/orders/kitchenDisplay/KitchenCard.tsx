import clsx from 'clsx';
import { ChevronDown, ChevronUp, Printer, TriangleAlert } from 'lucide-react';
import { memo, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { underHeadings } from '../../printing/layouts/courses.ts';
import { aggregate, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { withoutPriceNotes } from '../../service/orders/priceNotes.ts';
import { tableText } from '../../service/orders/tableText.ts';
import { Badge } from '../../ui/Badge.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { PreorderNote } from '../PreorderNote.tsx';
import style from './KitchenCard.module.css';
import { isUrgent, orderLabelOf } from './kitchenColumns.ts';

/** From so many letters on a dish is written narrower. */
const LONG_NAME = 20;

interface Props {
  order: OrderRecord;
  /** What was ordered since the kitchen has started it. */
  since: readonly OrderLine[];
  /** How long ago it was ordered. */
  age: string;
  /** Shows everything of its dishes. */
  isOpen: boolean;
  /** The one of its column that is to be done now. */
  isNext: boolean;
  isCooked: boolean;
  isReprinting: boolean;
  stepLabel: string;
  onToggle: (id: string) => void;
  onMove: (order: OrderRecord) => Promise<void>;
  onReprint: (order: OrderRecord) => void;
}

/** An order as the kitchen needs it: dishes, notes, place and age. Drawn again only when its props change. */
export const KitchenCard = memo(function KitchenCard(props: Props) {
  const { order, since, age, isOpen, isNext, isCooked, isReprinting, stepLabel, onToggle, onMove, onReprint } = props;
  const t = useLanguageStore((state) => state.t);
  const [isMoving, setMoving] = useState(false);
  const { tableNumber, customerName, ticketStatus, firedCourses, note } = order;
  const number = orderLabelOf(order);
  const toggleLabel = `${t(isOpen ? 'kds_collapse' : 'kds_expand')} — ${number}`;
  const place = tableText(tableNumber, t);
  const move = () => {
    setMoving(true);
    void onMove(order).finally(() => setMoving(false));
  };
  const isUnpaid = ticketStatus === 'SAVED';
  const called = Array.isArray(firedCourses) ? firedCourses : [];
  return (
    <article
      className={clsx(
        style.card,
        isUrgent(order) && style.urgent,
        isOpen && style.open,
        isNext && style.next,
        isCooked && style.cooked,
      )}
    >
      <header>
        {isUrgent(order) && <TriangleAlert />}
        <h3>
          <bdi>{number}</bdi>
        </h3>
        {place && <b className={style.place}>{place}</b>}
        <span className={style.age}>{age}</span>
        <IconButton icon={isOpen ? ChevronUp : ChevronDown} label={toggleLabel} onPress={() => onToggle(order.id)} />
      </header>
      <PreorderNote order={order} />
      {(isUnpaid || customerName || called.length > 0) && (
        <p className={style.facts}>
          {isUnpaid && <Badge text={t('not_yet_paid')} />}
          {called.map((course) => (
            <Badge key={course} tone="success" text={t('course_status_preparing', { n: course })} />
          ))}
          {customerName && <span>{customerName}</span>}
        </p>
      )}
      {note && <p className={style.remark}>{note}</p>}
      {since.length > 0 && (
        <div className={style.since}>
          <Badge tone="warning" text={t('kds_new')} />
          <Dishes lines={since} isOpen={isOpen} />
        </div>
      )}
      <Dishes lines={linesBeyond(aggregate(since), order.items ?? [])} isOpen={isOpen} />
      <footer>
        <button
          type="button"
          className={style.reprint}
          disabled={isReprinting}
          aria-label={`${t('kds_reprint_btn')} — ${number}`}
          onClick={() => onReprint(order)}
        >
          <Printer />
          {isOpen && t('kds_reprint_btn')}
        </button>
        <button
          type="button"
          className={style.step}
          aria-label={`${stepLabel} — ${number}`}
          aria-busy={isMoving}
          onClick={move}
        >
          {isMoving && <Spinner />}
          {stepLabel}
        </button>
      </footer>
    </article>
  );
});

function Dishes({ lines, isOpen }: { lines: readonly OrderLine[]; isOpen: boolean }) {
  const t = useLanguageStore((state) => state.t);
  return underHeadings([...lines], t).map(([heading, served]) => (
    <ul key={heading}>
      {heading && <li className={style.course}>{heading}</li>}
      {served.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: lines may lack an id, and are only shown
        <Dish key={index} line={line} isOpen={isOpen} />
      ))}
    </ul>
  ));
}

function Dish({ line, isOpen }: { line: OrderLine; isOpen: boolean }) {
  const { quantity, productName, optionsText, note } = line;
  const options = (optionsText ?? '').split(',').map((option) => option.trim());
  // Without its side dish nobody can begin: a closed card names it too, in as little room as it takes.
  const inShort = !isOpen && withoutPriceNotes(optionsText);
  return (
    <li>
      <b>{`${quantity ?? 1}x`}</b>
      <div>
        <strong className={clsx((productName?.length ?? 0) >= LONG_NAME && style.long)}>{productName}</strong>
        {isOpen &&
          options.filter(Boolean).map((option, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a guest may want the same twice
            <small key={index}>{`+ ${option}`}</small>
          ))}
        {inShort && <small>{`+ ${inShort}`}</small>}
        {note && <em>{`» ${note}`}</em>}
      </div>
    </li>
  );
}
