import { create } from 'zustand';
import { after, type Stop } from '../../platform/clock.ts';
import { api } from '../../service/api.ts';
import { onCallerIncoming } from '../../service/realtime.ts';
import { isSamePhone } from '../contactPhone.ts';
import type { PosContact } from '../posContact.ts';
import { type CallerExtras, loadCallerExtras } from './callerExtras.ts';
import { type CallerRecord, callerContactOf, contactIdOf, readCaller } from './callerRecord.ts';

const SHOWN_MS = 20_000;

interface CallerCardState extends CallerExtras {
  /** Who called last. */
  record: CallerRecord | null;
  /** Which call it is. */
  call: number;
  /** The order has begun, and the way that it reaches the caller is still to be chosen. */
  isChoosing: boolean;
  /** The caller is being entered into the card index. */
  isFormOpen: boolean;
}

const noExtras: CallerExtras = { history: [], suggestions: [], punchCards: [] };
const hidden: CallerCardState = { record: null, call: 0, isChoosing: false, isFormOpen: false, ...noExtras };

/** The one card for whoever calls. It is there as long as the main shell. */
export const useCallerCard = create<CallerCardState>(() => hidden);
const { getState, setState } = useCallerCard;

let isMounted = false;
let stopTimer: Stop = () => {};
/** Calls count from the moment at which they came in, however long the look-up takes. */
let lastCall = 0;

/** The card stays until somebody closes it, or the next one calls. */
export const keepCallerCard = (): void => stopTimer();

export function closeCallerCard(): void {
  stopTimer();
  setState(hidden);
}

function put(record: CallerRecord, call: number): void {
  setState({ ...hidden, record, call });
  const id = contactIdOf(record);
  if (!id) return;
  loadCallerExtras(id, record.phone, (extras) => {
    if (getState().record === record) setState(extras);
  });
}

function show(record: CallerRecord, call: number): void {
  const { record: shown, call: shownCall, isFormOpen } = getState();
  if (!isMounted || call < shownCall) return;
  // The same caller by a second way, or once more: the address typed so far stays, and whoever called before this is late.
  if (shown && isFormOpen && isSamePhone(shown.phone, record.phone)) {
    setState({ call });
    return;
  }
  stopTimer();
  put(record, call);
  stopTimer = after(SHOWN_MS, closeCallerCard);
}

/** The shell is open: from now on the card shows who calls, until the answer is called. */
export function openCallerCard(): Stop {
  isMounted = true;
  const stopEvents = onCallerIncoming((event) => show(readCaller(event), ++lastCall));
  return () => {
    isMounted = false;
    stopEvents();
    closeCallerCard();
  };
}

/**
 * Looks a number up and shows whose it is. With `log` the service notes it as a call. True when the service has answered,
 * also where nobody is there to see the card.
 */
export async function resolveAndShowCaller(phone: string, { log = false } = {}): Promise<boolean> {
  const number = phone.trim();
  if (!number) return false;
  const call = ++lastCall;
  try {
    const { data } = await api.get(`/pos/caller/resolve?phone=${encodeURIComponent(number)}${log ? '&log=1' : ''}`);
    show(readCaller(data, number), call);
    return true;
  } catch {
    return false;
  }
}

export function openCallerForm(): void {
  stopTimer();
  setState({ isFormOpen: true });
}

export const closeCallerForm = (): void => setState({ isFormOpen: false });

/** The caller is in the card index now. A late answer changes the card of nobody else, and closes no later form. */
export function showSavedContact(caller: CallerRecord, contact: PosContact, isFormOpen: boolean): void {
  if (getState().record !== caller) return;
  stopTimer();
  const { call, isFormOpen: isAnyOpen } = getState();
  const keepsForm = isAnyOpen && !isFormOpen;
  put({ ...caller, known: true, matched: 'contact', contact: callerContactOf(contact) }, call);
  if (keepsForm) setState({ isFormOpen: true });
}
