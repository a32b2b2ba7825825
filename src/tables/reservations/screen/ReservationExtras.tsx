/*
 * Shows badges for a group request, its menu and a deposit, or nothing when neither a group
 * request nor a deposit is there. The deposit's state picks both the text and the colour, and also
 * goes into working out the amount.
 */
import type { Translate } from '../../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../../money.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { depositDisplayCents, depositStateOf, type Reservation } from '../reservation.ts';
import style from './guestNotes.module.css';

const DEPOSITS = {
  requested: ['reservations_deposit_requested', 'warning'],
  paid: ['reservations_deposit_paid', 'success'],
  applied: ['reservations_deposit_applied', 'neutral'],
} as const;

/** What goes with a reservation: the menu of a group, a deposit. */
export function ReservationExtras({ r, t }: { r: Reservation; t: Translate }) {
  const state = depositStateOf(r);
  const isGroup = r.isGroupRequest === true;
  if (!isGroup && state === 'none') return null;
  // A group request without a deposit gets this far. The empty list then leaves the key undefined,
  // which drops the deposit badge; "paid" gives its own key and the success tone.
  const [depositKey, tone] = state === 'none' ? [] : DEPOSITS[state];
  const price = formatFrancs(wholeCents(r.groupMenuPricePerPersonCents));
  return (
    <span className={style.tags}>
      {isGroup && <Badge tone="info" text={t('reservations_deposit_group_request')} />}
      {isGroup && r.groupMenuName && (
        <Badge tone="info" text={t('reservations_deposit_group_menu', { name: r.groupMenuName, price })} />
      )}
      {depositKey && (
        <Badge tone={tone} text={t(depositKey, { amount: formatFrancs(depositDisplayCents(r, state)) })} />
      )}
    </span>
  );
}
