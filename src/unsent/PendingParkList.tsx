/*
 * Draws a box with the parked tickets that still wait unpaid in the queue, and nothing when there
 * are none. The rows come from unpaidParksOf, computed anew whenever the store changes, so a
 * ticket that leaves the queue leaves the list. The button in the head runs drainQueue for the
 * whole queue, not just for these tickets.
 */
import { Send, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { clockTime } from '../i18n/clockTime.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { drainQueue, OFFLINE_MAX_ATTEMPTS } from '../service/queue/offlineSync.ts';
import { Button } from '../ui/Button.tsx';
import style from './PendingParkList.module.css';
import { PARK_CURRENCY, type PendingParkView, unpaidParksOf } from './pendingParks.ts';

/** The parked tickets that the service does not have yet, so that nobody types them in again. */
export function PendingParkList() {
  const t = useLanguageStore((state) => state.t);
  const { queue, isDraining } = useOfflineQueueStore();
  const [sends, setSends] = useState(false);
  // Without maxAttempts no ticket would be marked as stuck, and the warning in its row would not
  // appear.
  const parks = unpaidParksOf(queue, { maxAttempts: OFFLINE_MAX_ATTEMPTS });
  if (!parks.length) return null;
  const busy = sends || isDraining;
  const send = async () => {
    setSends(true);
    // An error is logged and goes no further, so the line after it still runs and the button does
    // not stay busy.
    try {
      await drainQueue();
    } catch (error) {
      console.warn('[offline] «Jetzt senden» fehlgeschlagen:', messageOf(error));
    }
    setSends(false);
  };
  return (
    <section className={style.box} aria-label={t('pending_parks_title')}>
      <header className={style.head}>
        <h2>{`${t('pending_parks_title')} (${parks.length})`}</h2>
        <Button icon={Send} busy={busy} label={t('pending_park_send_now')} onPress={send}>
          {t(busy ? 'pending_park_sending' : 'pending_park_send_now')}
        </Button>
      </header>
      <p>{t('pending_parks_hint')}</p>
      <ul className={style.parks}>
        {parks.map((park) => (
          <Park key={park.id} park={park} />
        ))}
      </ul>
    </section>
  );
}

function Park({ park }: { park: PendingParkView }) {
  const t = useLanguageStore((state) => state.t);
  // The table number wins over the customer name. With neither, the row shows the title alone.
  const place = park.tableNumber ? `${t('table')} ${park.tableNumber}` : park.customerName;
  const title = t(park.orderId ? 'pending_park_change' : 'pending_park_new');
  const time = clockTime(park.createdAt);
  // The total is compared with null because 0 is a real amount: 0 gives "CHF 0.00" and 1250 gives
  // "CHF 12.50", while a ticket without lines has null and shows no amount.
  return (
    <li className={style.park}>
      <div className={style.title}>
        <b>{place ? `${title} · ${place}` : title}</b>
        {park.totalCents !== null && <b>{`${PARK_CURRENCY} ${(park.totalCents / 100).toFixed(2)}`}</b>}
      </div>
      {park.items.length > 0 && (
        <p className={style.items}>{park.items.map(({ name, quantity }) => `${quantity}x ${name}`).join(', ')}</p>
      )}
      <p className={style.muted}>
        {`${t('pending_park_since', { time })} · ${t('offline_failed_ref')} ${park.offlineRef}`}
      </p>
      {park.stuck && (
        <p className={style.stuck}>
          <TriangleAlert />
          {t('pending_park_stuck')}
        </p>
      )}
    </li>
  );
}
