import { useLanguageStore } from '../i18n/languageStore.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { showAlert, showToast } from '../platform/notices.ts';
import { fieldsOf, filledText, recordsOf } from '../platform/outsideData.ts';
import {
  APPOINTMENT_LINKS_FIELD,
  clearPendingAppointmentCheckout,
  getPendingAppointmentCheckout,
  validAppointmentRefs,
} from './appointmentLinks.ts';
import type { AppointmentRef } from './lines/cartLine.ts';

/*
 * What the service says of the appointments that a sale has paid. Whatever it says, the sale is booked.
 */

export interface AppointmentLinkOutcome {
  appointmentId: string;
  appointmentNumber: string;
  /** "BANNER": the link is still open, and the appointments screen offers to make it. */
  action: 'LINKED' | 'NOTICE' | 'BANNER' | 'NONE';
  /** The service's word for why there is no link. */
  reason: string | null;
  messageKey: string | null;
  /** The checkout of this appointment stays open. */
  keepMarker: boolean;
}

const NOTICES: Readonly<Record<string, string>> = {
  not_found: 'appt_link_note_not_found',
  already_linked: 'appt_link_note_already_linked',
  online_payment_open: 'appt_link_note_online_open',
  status_not_linkable: 'appt_link_note_status',
};
const STILL_OPEN = ['missing', 'order_not_paid', 'order_mismatch', 'changed', 'timeout', 'error', 'too_many'];
const SILENT = ['line_missing', 'demo_order'];

type Verdict = Pick<AppointmentLinkOutcome, 'action' | 'reason' | 'messageKey' | 'keepMarker'>;

function verdictOn(reason: string): Verdict {
  if (STILL_OPEN.includes(reason))
    return { action: 'BANNER', reason, messageKey: 'appt_link_pending_hint', keepMarker: true };
  if (SILENT.includes(reason)) return { action: 'NONE', reason, messageKey: null, keepMarker: false };
  const messageKey = (Object.hasOwn(NOTICES, reason) && NOTICES[reason]) || 'appt_link_note_unknown';
  return { action: 'NOTICE', reason, messageKey, keepMarker: false };
}

const LINKED: Verdict = { action: 'LINKED', reason: null, messageKey: 'appt_auto_linked', keepMarker: false };
/** An older service, or a sale that waits for the network: nobody has tried to link anything. */
const UNTOLD: Verdict = { action: 'BANNER', reason: null, messageKey: null, keepMarker: true };

export function evaluateAppointmentLinks(
  refs: readonly AppointmentRef[],
  booked: unknown,
): { supported: boolean; outcomes: AppointmentLinkOutcome[] } {
  const answer = fieldsOf(booked)[APPOINTMENT_LINKS_FIELD];
  const supported = Array.isArray(answer);
  const links = recordsOf(answer);
  const verdictFor = (id: string): Verdict => {
    const link = links.find(({ appointmentId }) => appointmentId === id);
    if (!supported) return UNTOLD;
    if (link?.linked === true) return LINKED;
    return verdictOn(link ? (filledText(link.reason) ?? 'unknown') : 'missing');
  };
  const outcomes = validAppointmentRefs(refs).map(({ id, number }) => ({
    appointmentId: id,
    appointmentNumber: number,
    ...verdictFor(id),
  }));
  return { supported, outcomes };
}

function tell({ appointmentId, appointmentNumber, action, reason, messageKey }: AppointmentLinkOutcome): void {
  if (!messageKey) return;
  const { t } = useLanguageStore.getState();
  const values = { number: appointmentNumber, reason: reason ?? '' };
  // The appointments screen offers to link the last checkout alone.
  const isLost = action === 'BANNER' && getPendingAppointmentCheckout()?.id !== appointmentId;
  if (isLost) showAlert(t('nav_appointments'), t('appt_link_note_unknown', values));
  else if (action === 'NOTICE') showAlert(t('nav_appointments'), t(messageKey, values));
  else showToast(t(messageKey, values), { long: true });
}

/** Tells the cashier which appointments the service has linked to a booked sale. Never fails. */
export function settleAppointmentLinks(
  refs: readonly AppointmentRef[],
  booked: unknown,
): ReturnType<typeof evaluateAppointmentLinks> | null {
  if (!refs.length) return null;
  try {
    const evaluation = evaluateAppointmentLinks(refs, booked);
    for (const outcome of evaluation.outcomes) {
      if (!outcome.keepMarker) clearPendingAppointmentCheckout(outcome.appointmentId);
      tell(outcome);
    }
    return evaluation;
  } catch (error) {
    console.warn('[Termin] Auswertung der Verknüpfung fehlgeschlagen (Verkauf ist gebucht):', messageOf(error));
    return null;
  }
}
