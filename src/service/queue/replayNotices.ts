import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { type AlertButton, showAlert } from '../../platform/notices.ts';
import { useOfflineQueueStore } from './offlineQueueStore.ts';

/** Entries of which the user knows that they wait for another location. */
const announcedHeld = new Set<string>();

/** Tells that the service refused bookings, which now wait for the user. */
export function announceParked(count: number): void {
  if (count <= 0) return;
  const { failed, requestFailedView } = useOfflineQueueStore.getState();
  notify('nicht gesendet', 'offline_failed_alert_title', 'offline_failed_alert_msg', { count, total: failed.length }, [
    { label: useLanguageStore.getState().t('close'), kind: 'cancel' },
    { label: useLanguageStore.getState().t('offline_failed_show'), onPress: requestFailedView },
  ]);
}

/** Tells, once for each entry, that bookings of another location wait; `heldNow` of them in all. */
export function announceHeld(ids: string[], heldNow: number): void {
  const news = ids.filter((id) => !announcedHeld.has(id));
  if (news.length === 0) return;
  for (const id of news) announcedHeld.add(id);
  const count = Math.max(heldNow, news.length);
  notify('anderer Standort', 'offline_held_location_title', 'offline_held_location_msg', { count });
}

function notify(name: string, title: string, text: string, values: Record<string, number>, buttons?: AlertButton[]) {
  try {
    const { t } = useLanguageStore.getState();
    showAlert(t(title), t(text, values), buttons);
  } catch (error) {
    console.warn(`[offline] Meldung «${name}» fehlgeschlagen:`, messageOf(error));
  }
}
