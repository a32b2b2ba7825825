/*
 * Turns a guest's profile into short badges, followed by allergies and notes in full. The chips
 * stand alone as a component and accept a missing guest; the fuller version draws nothing without
 * one, or when guestHasBadge says no.
 */
import type { Translate } from '../../../i18n/languageStore.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { type GuestProfile, guestHasBadge, type Reservation, visitNumberOf } from '../reservation.ts';
import style from './guestNotes.module.css';

interface Props {
  guest: GuestProfile | null | undefined;
  status: Reservation['status'];
  t: Translate;
}

/** What is known of a guest, in a word each. */
export function GuestChips({ guest, status, t }: Props) {
  const visit = visitNumberOf(guest, status);
  // A missing or unreadable count becomes NaN and then 0, which hides the badge; a count of 2,
  // even as text, shows it.
  const noShows = Number(guest?.noShows) || 0;
  return (
    <span className={style.tags}>
      {guest?.isVip && <Badge tone="warning" text={t('reservations_guest_vip')} />}
      {guest?.isBlocked && <Badge tone="danger" text={t('reservations_guest_blocked')} />}
      {visit > 0 && <Badge text={t('reservations_guest_visit_no', { n: visit })} />}
      {noShows > 0 && <Badge tone="danger" text={t('reservations_guest_no_shows', { n: noShows })} />}
    </span>
  );
}

/** What staff should know of a guest before the first word. */
export function GuestBadges({ guest, status, t }: Props) {
  // Also narrows the guest to a present one for the lines below.
  if (!guest || !guestHasBadge(guest)) return null;
  return (
    <>
      <GuestChips guest={guest} status={status} t={t} />
      {guest.allergies && (
        <span className={style.allergies}>
          {t('reservations_guest_allergies')}: {guest.allergies}
        </span>
      )}
      {guest.notes && (
        <span className={style.note}>
          {t('reservations_guest_note')}: {guest.notes}
        </span>
      )}
    </>
  );
}
