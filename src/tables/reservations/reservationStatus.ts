import type { Translate } from '../../i18n/languageStore.ts';

/** The colours in which a status is written. */
export type StatusTone = 'warning' | 'info' | 'here' | 'danger' | 'neutral';

const STATUSES: Readonly<Record<string, readonly [labelKey: string, tone: StatusTone]>> = {
  PENDING: ['reservations_status_pending', 'warning'],
  WAITLIST: ['reservations_status_waitlist', 'warning'],
  CONFIRMED: ['reservations_status_confirmed', 'info'],
  SEATED: ['reservations_status_seated', 'here'],
  NO_SHOW: ['reservations_status_no_show', 'danger'],
  CANCELLED: ['reservations_status_cancelled', 'danger'],
  COMPLETED: ['reservations_status_completed', 'neutral'],
};
const CONFIRMED = ['reservations_status_confirmed', 'info'] as const;

/** A status that this register does not know counts as confirmed. */
const find = (status: unknown) =>
  typeof status === 'string' && Object.hasOwn(STATUSES, status) ? (STATUSES[status] ?? CONFIRMED) : CONFIRMED;

/** How the status of a reservation or an appointment is called. */
export const statusLabel = (status: unknown, t: Translate): string => t(find(status)[0]);

export const statusColor = (status: unknown): StatusTone => find(status)[1];
