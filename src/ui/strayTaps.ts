/** A finger comes down this soon and this near when it taps twice. A mouse's clicks are counted by the browser. */
const WITHIN_MS = 300;
const WITHIN_PX = 24;

interface Tap {
  event: PointerEvent;
  button: Element | null;
  dialog: Element | null;
}

function isRepeated({ event }: Tap, last: PointerEvent): boolean {
  if (event.pointerType === 'mouse') return event.detail > 1;
  const distance = Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY);
  return event.timeStamp - last.timeStamp <= WITHIN_MS && distance <= WITHIN_PX;
}

/** A keypad that closes, for one, gives its room back to the screen. */
function hasMoved({ event: { clientX: x, clientY: y }, button }: Tap): boolean {
  if (!button) return false;
  const { left, right, top, bottom } = button.getBoundingClientRect();
  return x < left || x > right || y < top || y > bottom;
}

/**
 * The second half of a double tap belongs to what the first one pressed. Where another button is there since, in a dialog
 * or in place of one that went or moved, it would answer a question that nobody has read, take money that nobody has
 * given, or take the next line out of the cart: it does nothing.
 */
export function ignoreStrayTaps(): void {
  let last: Tap | undefined;
  const tapOf = (event: Event): Tap | undefined => {
    if (!(event instanceof PointerEvent && event.target instanceof Element)) return undefined;
    const { target } = event;
    return { event, button: target.closest('button'), dialog: target.closest('dialog') };
  };
  /** `isElsewhere`: what the first half has pressed is not where the second half arrives. */
  const drop = (tap: Tap, isElsewhere: (first: Tap) => boolean): boolean => {
    if (!last || !isRepeated(tap, last.event) || tap.button === last.button) return false;
    if (!isElsewhere(last) && last.button?.isConnected !== false && !hasMoved(last)) return false;
    tap.event.preventDefault();
    tap.event.stopPropagation();
    return true;
  };
  const press = (event: Event) => {
    const tap = tapOf(event);
    if (!tap?.event.detail) return; // by keyboard
    if (last && drop(tap, ({ dialog }) => !!(tap.dialog || dialog))) last = { ...last, event: tap.event };
    else last = tap;
  };
  // Keypads type as soon as a finger lands, and two thumbs may land side by side. Nor does it take the focus from a field.
  const land = (event: Event) => {
    const tap = tapOf(event);
    if (tap) drop(tap, ({ dialog }) => tap.dialog !== dialog);
  };
  window.addEventListener('pointerdown', land, { capture: true });
  window.addEventListener('click', press, { capture: true });
}
