import { Check, Clock, Lock, type LucideIcon, Trash2, TriangleAlert, Truck } from 'lucide-react';
import { memo } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { canServe, isServedByMe, servedByLabel } from '../../session/serveRules.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { pendingChangeForTicket } from '../../unsent/pendingChange.ts';
import type { CourseStates } from './courseStates.ts';
import style from './OpenTicketRow.module.css';
import { FurtherActions, TicketRow } from './TicketRow.tsx';
import { deleteTicket, handleLoadToCart, handleSplitBill } from './ticketActions.ts';
import { hasCourses, ticketCourses } from './ticketRules.ts';
import type { TicketsVisit } from './ticketsVisit.ts';

interface Props {
  ticket: OrderRecord;
  courses: CourseStates;
  visit: TicketsVisit;
  /** Opens the selling screen. */
  toCheckout: () => void;
  /** Opens the dialog in which guests pay their shares. */
  onSplit: (ticket: OrderRecord) => void;
}

/** A ticket that waits to be paid. Drawn again only when its props change. */
export const OpenTicketRow = memo(function OpenTicketRow({ ticket, courses, visit, toCheckout, onSplit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { tableNumber, fulfillmentType } = ticket;
  const number = orderDisplayNumber(ticket);
  return (
    <TicketRow
      ticket={ticket}
      place={tableNumber || number}
      placeLabel={tableNumber ? t('table') : undefined}
      others={!canServe(ticket)}
      number={tableNumber ? number : undefined}
      meta={
        <>
          {fulfillmentType === 'DELIVERY' && <Badge icon={Truck} text={t('delivery')} />}
          <ServedBy ticket={ticket} />
        </>
      }
      below={
        <>
          <Unsent ticket={ticket} />
          {hasCourses(ticket) && <Courses ticket={ticket} courses={courses} />}
        </>
      }
      actions={
        <>
          <Button onPress={() => handleLoadToCart(ticket, visit, toCheckout)}>{t('ticket_pay_now')}</Button>
          <FurtherActions>
            <Button onPress={() => handleSplitBill(ticket, visit, onSplit)}>{t('split_bill')}</Button>
          </FurtherActions>
          <IconButton icon={Trash2} label={t('delete')} quiet onPress={() => deleteTicket(ticket, visit)} />
        </>
      }
    />
  );
});

function ServedBy({ ticket }: { ticket: OrderRecord }) {
  const t = useLanguageStore((state) => state.t);
  const name = servedByLabel(ticket);
  if (ticket.tableNumber && isServedByMe(ticket)) return <Badge text={t('table_mine_badge')} />;
  if (!name && canServe(ticket)) return null;
  return (
    <span>
      {!canServe(ticket) && <Lock />}
      {t('table_served_by', { name: name || t('table_bound_unknown_staff') })}
    </span>
  );
}

/** Says of a ticket that the service does not have a change of it yet. */
function useUnsent(ticket: OrderRecord): { icon: LucideIcon; text: string } | null {
  const t = useLanguageStore((state) => state.t);
  const { queue, failed } = useOfflineQueueStore();
  const pending = pendingChangeForTicket(queue, failed, ticket);
  if (!pending) return null;
  return pending.source === 'queue'
    ? { icon: Clock, text: t('ticket_pending_offline_badge') }
    : { icon: TriangleAlert, text: t('ticket_pending_failed_badge') };
}

function Unsent({ ticket }: { ticket: OrderRecord }) {
  const unsent = useUnsent(ticket);
  return unsent && <Badge tone="warning" {...unsent} />;
}

function Courses({ ticket, courses }: Pick<Props, 'ticket' | 'courses'>) {
  const t = useLanguageStore((state) => state.t);
  const fired = useStore(courses.store, (state) => state.fired[ticket.id]);
  const firing = useStore(courses.store, (state) => state.firing);
  const unsent = useUnsent(ticket);
  if (!fired) return null;
  return (
    <div className={style.courses}>
      {ticketCourses(ticket).map((course) =>
        fired.includes(course) ? (
          <span key={course} className={style.fired}>
            <Check />
            {t('course_status_preparing', { n: course })}
          </span>
        ) : (
          <Button
            key={course}
            busy={firing === `${ticket.id}/${course}`}
            disabled={!!unsent || (!!firing && firing !== `${ticket.id}/${course}`)}
            onPress={() => courses.fireCourse(ticket, course)}
          >
            {[t('course_fire', { n: course }), unsent?.text].filter(Boolean).join(' ')}
          </Button>
        ),
      )}
    </div>
  );
}
