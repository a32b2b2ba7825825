/*
 * Draws one refused write as a card and offers what can be done: send it again or, where `unpaid`
 * is set, sell those goods anew, besides showing its details or removing it. The text is put
 * together from the entry and from the writes that `refusedBefore` finds for it. Whether the card
 * is open or busy is up to the caller; the card itself only takes entries out of the queue store.
 */
import { Eye, EyeOff, RefreshCw, ShoppingCart, Trash2, TriangleAlert } from 'lucide-react';
import { type Translate, useLanguageStore } from '../i18n/languageStore.ts';
import { formatDateAndTime, printLocale } from '../i18n/printLocale.ts';
import { formatChf } from '../money.ts';
import { showAlert } from '../platform/notices.ts';
import { itemList } from '../service/orders/itemList.ts';
import type { OrderLine } from '../service/orders/orderRecord.ts';
import { type EntrySummary, summarizeEntry } from '../service/queue/entrySummary.ts';
import type { FailedEntry, ReplayFailure } from '../service/queue/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { refusedBefore } from '../service/queue/refusedSaves.ts';
import { paidRefusalText, refusalTextOf } from '../service/refusalText.ts';
import { Badge } from '../ui/Badge.tsx';
import { Button } from '../ui/Button.tsx';
import { EntryDetails } from './EntryDetails.tsx';
import style from './UnsentCard.module.css';

/** Makes a new sale of goods; false when nobody wants that now. */
export type SellGoods = (goods: readonly OrderLine[], tableNumber: string | null) => Promise<boolean>;

interface Props {
  /** With what has to be sent before it, it is one thing to staff. */
  entry: FailedEntry;
  /** It is being sent again. */
  busy: boolean;
  onResend: () => void;
  onSell: SellGoods;
  open: boolean;
  onToggle: () => void;
}

/** A write that the service refused, with what can be done about it. */
export function FailedEntryCard({ entry, busy, onResend, onSell, open, onToggle }: Props) {
  const { t, language } = useLanguageStore();
  const summary = summarizeEntry(entry);
  const before = refusedBefore(entry);
  // With nothing before it, the entry stands for itself. Otherwise the reason comes from the first
  // of the earlier writes and the item count from the last: for `[a, b]`, why `a` failed and how
  // many items `b` has. Title, times and payment remain those of the entry.
  const [first = entry] = before;
  const { itemCount } = summarizeEntry(before.at(-1) ?? entry);
  const why = reasonOf(first.failure, summary.withPayment, t);
  const { unpaid } = entry;
  // Where goods are unpaid, the amount is that of these lines alone. It is summarized from a copy
  // with its data replaced, so the entry keeps its own.
  const { amountCents } = unpaid ? summarizeEntry({ ...entry, data: { items: unpaid } }) : summary;
  // Read without subscribing: only the action is needed, and a change in the queue reaches the
  // card through its props.
  const { removeFailed } = useOfflineQueueStore.getState();
  const reference = `${t('offline_failed_ref')} ${summary.offlineRef}`;
  // A time of 0 or less counts as unknown and shows a dash instead of a date in 1970.
  const timeOf = (time: number) => (time > 0 ? formatDateAndTime(new Date(time), printLocale(language)) : '—');

  // Nothing is removed before the destructive button of the dialog is pressed.
  const remove = () =>
    showAlert(t('offline_queue_remove_confirm_title'), t('offline_failed_remove_msg'), [
      { label: t('cancel'), kind: 'cancel' },
      {
        label: t('offline_queue_btn_remove'),
        kind: 'destructive',
        onPress: () => {
          // The card stands for the earlier writes too, so they go along with the entry; removing
          // the entry alone would leave them in the queue.
          for (const { id } of [...before, entry]) removeFailed(id);
        },
      },
    ]);
  // The entry goes only once `onSell` has answered true. If it answers false or rejects, the card
  // stays and the goods can be sold later.
  const sell = async () => {
    if (unpaid && (await onSell(unpaid, summary.tableNumber))) removeFailed(entry.id);
  };

  return (
    <li className={style.card}>
      <div className={style.head}>
        <div className={style.text}>
          <h3 className={style.title}>{titleOf(summary, t) ?? reference}</h3>
          <p className={style.muted}>
            {`${t('offline_failed_created')} ${timeOf(entry.createdAt)} · ${t('offline_failed_rejected')} ${timeOf(entry.failedAt)}`}
          </p>
          {itemCount !== null && !unpaid && (
            <p
              className={style.muted}
            >{`${itemCount} ${t('offline_queue_items_label', { count: itemCount })} · ${reference}`}</p>
          )}
          {unpaid && (
            <p className={style.unpaid}>
              {`${t('offline_failed_unpaid')}\n${itemList(unpaid.map((line) => ({ ...line, lineGrossCents: line.lineSubtotalCents })))}`}
            </p>
          )}
          {why && !unpaid && (
            <p className={style.failure}>
              <TriangleAlert />
              {why}
            </p>
          )}
          {entry.resendAttempts > 0 && (
            <p className={style.muted}>{t('offline_failed_resends', { count: entry.resendAttempts })}</p>
          )}
        </div>
        <div className={style.amount}>
          {amountCents === null ? '—' : formatChf(amountCents)}
          {summary.withPayment && <Badge tone="danger" text={t('offline_failed_with_payment')} />}
        </div>
      </div>
      <div className={style.buttons}>
        {unpaid ? (
          <Button icon={ShoppingCart} onPress={sell}>
            {t('offline_failed_to_cart')}
          </Button>
        ) : (
          <Button icon={RefreshCw} busy={busy} onPress={onResend}>
            {t('offline_queue_btn_retry')}
          </Button>
        )}
        <Button kind="quiet" icon={open ? EyeOff : Eye} onPress={onToggle}>
          {t(open ? 'offline_failed_hide' : 'offline_failed_show')}
        </Button>
        <Button kind="remove" icon={Trash2} disabled={busy} onPress={remove}>
          {t('offline_queue_btn_remove')}
        </Button>
      </div>
      {open && <EntryDetails entry={entry} answer={entry.failure.responseBody} />}
    </li>
  );
}

/**
 * The first that applies wins: a reopening, then the ticket, the table, the customer. With ticket
 * 12 at table 4, the title names ticket 12. On null the card shows its reference instead.
 */
export function titleOf(summary: EntrySummary, t: Translate): string | null {
  const { ticketNumber, tableNumber, customerName, isOpening } = summary;
  if (isOpening) return t('register_reopen');
  if (ticketNumber) return `${t('offline_failed_bon')} ${ticketNumber}`;
  if (tableNumber) return `${t('offline_queue_table_label')} ${tableNumber}`;
  return customerName;
}

/**
 * A 423 has a text of its own only when the lock is `DAY_CLOSE`; with another lock reason the
 * error code decides, as for any other status. For a paid write the text for paid ones comes
 * first, and the general one steps in where there is none. Undefined leaves the line with the
 * reason out.
 */
function reasonOf({ status, lockReason, errorCode }: ReplayFailure, isPaid: boolean, t: Translate): string | undefined {
  if (status === 423 && lockReason === 'DAY_CLOSE') return t('day_closed_title');
  return (isPaid && paidRefusalText(errorCode)) || refusalTextOf(errorCode);
}
