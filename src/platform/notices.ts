import { create } from 'zustand';

export interface AlertButton {
  label: string;
  /**
   * "cancel" is also what dismissing answers; "destructive" is drawn as a warning, and "remove" leads to the question that
   * has such a button; "later" leaves the question open; "plain" is no step to hurry to, such as giving something away.
   */
  kind?: 'cancel' | 'destructive' | 'remove' | 'later' | 'plain';
  onPress?: () => void;
}

export interface OpenAlert {
  id: number;
  title: string;
  text: string;
  buttons: AlertButton[];
  dismissable: boolean;
  /** No tap has asked for it, or only one long ago. */
  comesByItself: boolean;
  /** It is about money that may have moved: no answer looks better than another. */
  aboutMoney?: true;
  /** What speaks for one answer or the other, such as a terminal's receipt. */
  evidence?: string | undefined;
  /** It is about another guest than the one before the cashier. */
  ofOtherGuest?: boolean;
  /** It shows also while nobody is signed in. */
  forAnybody?: true;
  /** What its answer would change. */
  subject?: string | undefined;
  /** To be handed to the guest out of the drawer. */
  cashCents?: number | undefined;
}

interface ToastOptions {
  /** Takes longer to read. Several of them show one after the other. */
  long?: boolean;
  /** Something went wrong: it shows longer too, but waits for no other. */
  error?: boolean;
  /** What it is about, its text when not given: a newer toast takes the place of the older one on the same subject. */
  subject?: string;
  /** How long it shows, where that follows from what it says. */
  ms?: number | undefined;
}

export interface OpenToast extends Required<Omit<ToastOptions, 'ms'>>, Pick<ToastOptions, 'ms'> {
  id: number;
  text: string;
}

interface Notices {
  alerts: OpenAlert[];
  toasts: OpenToast[];
  /** The last alert that waits until somebody has signed in or unlocked the register. */
  heldUpTo: number;
  /** Nobody stands at the register who could answer for a sale. */
  isUnattended: boolean;
  /** A guest is being served: what is said of another one would be taken for his. */
  isServing: boolean;
}

/** What stores and services want to say; `src/ui/` draws it above everything else. */
export const useNoticeStore = create<Notices>(() => ({
  alerts: [],
  toasts: [],
  heldUpTo: 0,
  isUnattended: false,
  isServing: false,
}));

let last = 0;

/** Whether what runs now comes of nothing that somebody just did on the screen or the keys. */
const isOutsideTap = (): boolean => !(typeof Node !== 'undefined' && globalThis.event?.target instanceof Node);

export const shownAlert = ({ alerts, heldUpTo, isUnattended, isServing }: Notices): OpenAlert | undefined =>
  alerts.find(
    ({ id, aboutMoney, ofOtherGuest, forAnybody }) =>
      forAnybody || (id > heldUpTo && !(isUnattended && aboutMoney) && !(isServing && ofOtherGuest)),
  );

/**
 * What was asked before everybody left the register waits: its answer would still change the sale. So does what a terminal
 * that went on working has asked since.
 */
export function holdAlerts(hold: boolean): void {
  useNoticeStore.setState({ heldUpTo: hold ? last : 0, isUnattended: hold });
}

/** What is asked from now on waits too. */
export function holdAllAlerts(): void {
  useNoticeStore.setState({ heldUpTo: Number.POSITIVE_INFINITY });
}

function raise(asked: Omit<OpenAlert, 'id' | 'comesByItself'>): void {
  const alert = { ...asked, id: ++last, comesByItself: isOutsideTap() };
  useNoticeStore.setState(({ alerts }) => ({ alerts: [...alerts, alert] }));
}

/**
 * Asks or tells something that needs an answer. Dismissing it (Escape, a tap beside it) presses its cancel button, or
 * its only button; when `dismissable` is false, only a button closes it. Several alerts show one after the other.
 */
export function showAlert(
  title: string,
  text = '',
  buttons: AlertButton[] = [{ label: 'OK' }],
  dismissable = true,
  cashCents?: number,
): void {
  raise({ title, text, buttons, dismissable, cashCents });
}

/**
 * Tells staff something that they have to read, and says when they have: only its button closes it. What is still open on the
 * same subject is not told twice. Unless it is about the guest before the cashier, it waits until that one is served.
 */
export function showOnce(
  subject: string,
  title: string,
  text: string,
  onRead: () => void,
  { ofOtherGuest = true } = {},
): void {
  if (useNoticeStore.getState().alerts.some((open) => open.subject === subject)) return;
  const buttons = [{ label: 'OK', onPress: onRead }];
  raise({ title, text, buttons, dismissable: false, aboutMoney: true, ofOtherGuest, subject });
}

/**
 * Asks about an order from outside, which can be answered at a locked register too. Only a button closes it, or
 * `withdrawAlerts` with its subject.
 */
export function askAnybody(
  title: string,
  text = '',
  buttons: AlertButton[] = [{ label: 'OK' }],
  subject?: string,
): void {
  raise({ title, text, buttons, dismissable: false, forAnybody: true, subject });
}

/** Others have answered it meanwhile: an answer would undo theirs. */
export function withdrawAlerts(subject: string): void {
  useNoticeStore.setState(({ alerts }) => ({ alerts: alerts.filter((alert) => alert.subject !== subject) }));
}

/** Asks about money that may have moved. Only a button closes it. */
export function askAboutMoney(title: string, text: string, buttons: AlertButton[], evidence?: string): void {
  raise({ title, text, buttons, dismissable: false, aboutMoney: true, evidence });
}

/** Closes an alert by one of its buttons. */
export function pressAlertButton(id: number, button: AlertButton | undefined): void {
  useNoticeStore.setState(({ alerts }) => ({ alerts: alerts.filter((alert) => alert.id !== id) }));
  button?.onPress?.();
}

/** Tells something that needs no answer. */
export function showToast(text: string, { long = false, error = false, subject = text, ms }: ToastOptions = {}): void {
  const toast = { id: ++last, text, long, error, subject, ms };
  useNoticeStore.setState(({ toasts }) => {
    const older = toasts.findIndex((open) => open.subject === subject);
    return { toasts: older < 0 ? [...toasts, toast] : toasts.with(older, toast) };
  });
}

/**
 * What shows now: everything but the long toasts behind the first one, which would cover the screen together. Two of any kind
 * would cover the amount that a guest pays: then they come one at a time, the newest error first.
 */
export function shownToasts({ toasts, isServing }: Pick<Notices, 'toasts' | 'isServing'>): OpenToast[] {
  if (isServing) return [toasts.findLast(({ error }) => error) ?? toasts[0]].filter((toast) => toast !== undefined);
  const waits = ({ long, error }: OpenToast) => long && !error;
  const first = toasts.find(waits);
  return toasts.filter((toast) => toast === first || !waits(toast));
}

/** What was said about it no longer holds. */
export function withdrawToast(subject: string): void {
  useNoticeStore.setState(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.subject !== subject) }));
}

export function removeToast(id: number): void {
  useNoticeStore.setState(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.id !== id) }));
}
