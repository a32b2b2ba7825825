import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatDateAndTime, printLocale } from '../../i18n/printLocale.ts';
import type { TextParameters } from '../../i18n/texts.ts';
import { formatChf, formatFrancs } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { type AlertButton, showAlert } from '../../platform/notices.ts';
import { tellUntilRead, titleWith } from '../../platform/unreadNotices.ts';
import { itemList } from '../orders/itemList.ts';
import { lineGrossCents } from '../orders/lineGross.ts';
import { ticketText } from '../orders/tableText.ts';
import { summarizeEntry } from './entrySummary.ts';
import type { OfflineQueueEntry } from './offlineQueueEntry.ts';
import { useOfflineQueueStore } from './offlineQueueStore.ts';
import { decisionsOf, type Overpaid } from './refusedSaves.ts';
import { isSale } from './replayRules.ts';

/** Entries of which the user knows that they wait for another location. */
const announcedHeld = new Set<string>();

/** Tells that the service refused bookings, as many of them as now wait for the user. */
export function announceParked(ids: readonly string[]): void {
  const { failed, requestFailedView } = useOfflineQueueStore.getState();
  const decisions = decisionsOf(failed);
  const count = decisions.filter(({ id }) => ids.includes(id)).length;
  if (!count) return;
  const counts = { count, total: decisions.length };
  notify('nicht gesendet', 'offline_failed_alert_title', 'offline_failed_alert_msg', counts, [
    { label: useLanguageStore.getState().t('close'), kind: 'cancel' },
    { label: useLanguageStore.getState().t('offline_failed_show'), onPress: requestFailedView },
  ]);
}

/** Tells what guests get back: it was taken off their ticket here, and they have paid it elsewhere. */
export function announceOverpaid(
  { id }: Pick<OfflineQueueEntry, 'id'>,
  { ticket, lines, discountCents }: Overpaid,
): Promise<unknown> {
  const { t } = useLanguageStore.getState();
  const items = itemList(lines.map((line) => ({ ...line, lineGrossCents: lineGrossCents(line) })));
  const texts = [
    lines.length > 0 && t('ticket_items_taken_off_msg', { items }),
    discountCents > 0 && t('ticket_discount_late_msg', { amount: formatFrancs(discountCents) }),
  ];
  const title = titleWith(t('loaded_ticket_changed_title'), ticketText(ticket, t));
  return Promise.all(texts.map((text) => text && tellUntilRead(id, title, text)));
}

/** Tells, once for each entry, that bookings of another location wait; `heldNow` of them in all. */
export function announceHeld(ids: string[], heldNow: number): void {
  const news = ids.filter((id) => !announcedHeld.has(id));
  if (news.length === 0) return;
  for (const id of news) announcedHeld.add(id);
  const count = Math.max(heldNow, news.length);
  notify('anderer Standort', 'offline_held_location_title', 'offline_held_location_msg', { count });
}

/**
 * Tells what became of the sales that were under way when the register ended: nobody has seen whether they were booked,
 * and they would be rung up again.
 */
export function announceCutOff(): void {
  const { cutOff, queue, failed, persist } = useOfflineQueueStore.getState();
  useOfflineQueueStore.setState({ cutOff: { left: [], hasUnreadable: false } });
  const { t, language } = useLanguageStore.getState();
  if (cutOff.hasUnreadable) {
    notify('nicht lesbar', 'offline_failed_alert_title', 'offline_unreadable_msg', {});
    // Written anew: once staff know of it, the next start has nothing to tell.
    useOfflineQueueStore.setState({ queue: [...queue], failed: [...failed] });
    void persist();
  }

  const fateOf = (id: string) => {
    if (failed.some((entry) => entry.id === id)) return 'cut_off_refused';
    return queue.some((entry) => entry.id === id) ? 'cut_off_waiting' : 'cut_off_booked';
  };
  const sales = cutOff.left.filter(isSale).map((entry) => {
    const time = formatDateAndTime(new Date(entry.createdAt), printLocale(language));
    return `${time} · ${formatChf(summarizeEntry(entry).amountCents ?? 0)}: ${t(fateOf(entry.id))}`;
  });
  if (sales.length > 0)
    void tellUntilRead('cut off', t('cut_off_title'), t('cut_off_msg', { sales: sales.join('\n') }));
}

function notify(name: string, title: string, text: string, values: TextParameters, buttons?: AlertButton[]) {
  try {
    const { t } = useLanguageStore.getState();
    showAlert(t(title), t(text, values), buttons);
  } catch (error) {
    console.warn(`[offline] Meldung «${name}» fehlgeschlagen:`, messageOf(error));
  }
}
