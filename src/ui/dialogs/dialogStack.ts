import { oncePainted } from '../oncePainted.ts';

interface Layer {
  dialog: HTMLDialogElement;
  /** Alerts lie above all dialogs, also those that open after them. */
  alert: boolean;
  escape: () => void;
}

/** A field further down has the focus without moving what is read first. */
const IN_PLACE = { preventScroll: true };
const PRESSES = ['pointerdown', 'mousedown', 'click'];

/** From bottom to top. */
const layers: Layer[] = [];
const lifted = new Set<HTMLElement>();
/** Had the focus before the first of them opened, and has it again after the last. */
let opener: Element | null = null;
/** The dialog that is drawn while the page below it is still within reach. */
let drawn: HTMLDialogElement | undefined;

export const isDialogOpen = (): boolean => layers.length > 0;

/** Shows a dialog above the others; the answer closes it. */
export function openLayer(layer: Layer): () => void {
  if (!layers.length) {
    document.addEventListener('keydown', pressEscape);
    opener = document.activeElement;
  }
  putPageOutOfReach();
  const alerts = layer.alert ? [] : layers.filter(({ alert }) => alert);
  layers.splice(layers.length - alerts.length, 0, layer);
  if (layers.length === 1) draw(layer.dialog);
  else show(layer.dialog);
  for (const { dialog } of alerts) {
    dialog.close();
    show(dialog);
  }
  awaitBack();
  // For each move the browser works out the whole page anew. Where there is nothing to tap yet, the dialog is drawn first.
  if (!drawn) lift((popover) => popover.hasChildNodes());
  const stopWaiting = oncePainted(() => {
    putPageOutOfReach();
    lift((popover) => !layers.at(-1)?.dialog.contains(popover));
  });
  return () => {
    stopWaiting();
    if (layer.dialog === drawn) endDrawing(drawn);
    layers.splice(layers.indexOf(layer), 1);
    lift();
    layer.dialog.close();
    const top = layers.at(-1)?.dialog;
    if (!top) {
      document.removeEventListener('keydown', pressEscape);
      if (opener instanceof HTMLElement) opener.focus(IN_PLACE);
    } else if (document.activeElement?.closest('dialog') !== top) firstFocus(top).focus(IN_PLACE);
    awaitBack();
  };
}

/**
 * To put a page out of reach the browser works out all of it anew, which takes longer than the dialog itself. So the first
 * dialog is drawn before that, and until then takes the presses beside it.
 */
function draw(dialog: HTMLDialogElement): void {
  drawn = dialog;
  dialog.popover = 'manual';
  dialog.showPopover();
  for (const type of PRESSES) window.addEventListener(type, keepInside, true);
  firstFocus(dialog).focus(IN_PLACE);
}

function keepInside(event: Event): void {
  if (event.target instanceof Node && drawn?.contains(event.target)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

function endDrawing(dialog: HTMLDialogElement): void {
  drawn = undefined;
  for (const type of PRESSES) window.removeEventListener(type, keepInside, true);
  dialog.hidePopover();
  dialog.popover = null;
}

function putPageOutOfReach(): void {
  const dialog = drawn;
  if (!dialog) return;
  const { activeElement } = document;
  const focused = dialog.contains(activeElement) ? (activeElement as HTMLElement) : firstFocus(dialog);
  endDrawing(dialog);
  // Else the browser would take the focus from a field in which somebody types already.
  focused.toggleAttribute('autofocus', true);
  dialog.showModal();
  focused.removeAttribute('autofocus');
  focused.focus(IN_PLACE);
  lift();
  awaitBack();
}

/** The focus goes to the dialog itself: a button would be pressed by the Enter at the end of a scanned code. */
function show(dialog: HTMLDialogElement): void {
  dialog.showModal();
  firstFocus(dialog).focus(IN_PLACE);
}

function firstFocus(dialog: HTMLDialogElement): HTMLElement {
  dialog.tabIndex = -1;
  return dialog.querySelector<HTMLElement>('[data-autofocus]') ?? dialog;
}

/** Keeps a popover above every dialog and within reach there; the answer takes it away. */
export function keepLifted(popover: HTMLElement): () => void {
  lifted.add(popover);
  lift();
  return () => {
    lifted.delete(popover);
    popover.remove();
  };
}

/** All outside the topmost dialog is out of reach, so what must be tapped moves into it. */
function lift(isMeant = (_popover: HTMLElement) => true): void {
  for (const popover of [...lifted].filter(isMeant)) {
    (layers.at(-1)?.dialog ?? document.body).append(popover);
    popover.showPopover();
  }
}

// One listener for all: the browser's own Escape would close a whole nested stack, or a dialog that must be answered.
function pressEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.defaultPrevented) return;
  if (CSS.supports('selector(:open)') && document.querySelector('select:open')) return; // closes its list
  event.preventDefault();
  layers.at(-1)?.escape();
}

let back: CloseWatcher | undefined;

/**
 * A tablet's back key does what Escape does, instead of leaving the register. The browser asks only what was made last, so
 * this has to come after each dialog.
 */
function awaitBack(): void {
  back?.destroy();
  back = undefined;
  if (!layers.length || !('CloseWatcher' in window)) return;
  back = new CloseWatcher();
  back.onclose = () => {
    layers.at(-1)?.escape();
    awaitBack();
  };
}
