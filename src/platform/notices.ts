import { create } from 'zustand';

export interface AlertButton {
  label: string;
  /** "cancel" is also what dismissing answers; "destructive" is drawn as a warning. */
  kind?: 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface OpenAlert {
  id: number;
  title: string;
  text: string;
  buttons: AlertButton[];
  dismissable: boolean;
}

export interface OpenToast {
  id: number;
  text: string;
  long: boolean;
}

interface Notices {
  alerts: OpenAlert[];
  toasts: OpenToast[];
  /** The last alert that waits until the register is unlocked. */
  heldUpTo: number;
}

/** What stores and services want to say; `src/ui/` draws it above everything else. */
export const useNoticeStore = create<Notices>(() => ({ alerts: [], toasts: [], heldUpTo: 0 }));

let last = 0;

export const shownAlert = ({ alerts, heldUpTo }: Notices): OpenAlert | undefined =>
  alerts.find(({ id }) => id > heldUpTo);

/** What was asked before the register locked waits: its answer would still change the sale. */
export function holdAlerts(locked: boolean): void {
  useNoticeStore.setState({ heldUpTo: locked ? last : 0 });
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
): void {
  const alert = { id: ++last, title, text, buttons, dismissable };
  useNoticeStore.setState(({ alerts }) => ({ alerts: [...alerts, alert] }));
}

/** Closes an alert by one of its buttons. */
export function pressAlertButton(id: number, button: AlertButton | undefined): void {
  useNoticeStore.setState(({ alerts }) => ({ alerts: alerts.filter((alert) => alert.id !== id) }));
  button?.onPress?.();
}

/** Tells something that needs no answer. A long toast that comes again takes the place of the first. */
export function showToast(text: string, long = false): void {
  const toast = { id: ++last, text, long };
  useNoticeStore.setState(({ toasts }) => ({
    toasts: [...toasts.filter((shown) => !long || shown.text !== text), toast],
  }));
}

export function removeToast(id: number): void {
  useNoticeStore.setState(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.id !== id) }));
}
