/** A finger comes down this soon and this near when it taps twice. */
const WITHIN_MS = 300;
const WITHIN_PX = 24;
/** A mouse hardly moves. The browser counts its clicks, but not yet when its button goes down. */
const MOUSE_WITHIN_PX = 4;

interface Tap {
  event: PointerEvent;
  button: Element | null;
  dialog: Element | null;
}

function isRepeated({ event }: Tap, last: PointerEvent): boolean {
  const isMouse = event.pointerType === 'mouse';
  if (isMouse && event.type === 'click') return event.detail > 1;
  const distance = Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY);
  return event.timeStamp - last.timeStamp <= WITHIN_MS && distance <= (isMouse ? MOUSE_WITHIN_PX : WITHIN_PX);
}

/** A keypad that closes, for one, gives its room back to the screen. */
function hasMoved({ event: { clientX: x, clientY: y }, button }: Tap): boolean {
  if (!button) return false;
  const { left, right, top, bottom } = button.getBoundingClientRect();
  return x < left || x > right || y < top || y > bottom;
}

/** Under the finger is another button than before: in a dialog that came or went, or in place of one that went or moved. */
const isAnother = (tap: Tap, before: Tap, isElsewhere = tap.dialog !== before.dialog): boolean =>
  tap.button !== before.button && (isElsewhere || before.button?.isConnected === false || hasMoved(before));

/**
 * A tap belongs to what the finger came down on, and the second half of a double tap to what the first one pressed. Where
 * another button is there since, it would answer a question that nobody has read, take money that nobody has given, take
 * the next line out of the cart, or sell what comes up beneath the last digit of a PIN: it does nothing.
 */
export function ignoreStrayTaps(): void {
  let last: Tap | undefined;
  let landed: Tap | undefined;
  const tapOf = (event: Event): Tap | undefined => {
    if (!(event instanceof PointerEvent && event.target instanceof Element)) return undefined;
    const { target } = event;
    return { event, button: target.closest('button'), dialog: target.closest('dialog') };
  };
  const drop = ({ event }: Tap) => {
    event.preventDefault();
    event.stopPropagation();
  };
  /** What the tap belongs to, where that is not what it would press. */
  const ownerOf = (tap: Tap): Tap | undefined => {
    if (last && isRepeated(tap, last.event) && isAnother(tap, last, !!(tap.dialog || last.dialog))) return last;
    return landed?.event.pointerId === tap.event.pointerId && isAnother(tap, landed) ? landed : undefined;
  };
  const press = (event: Event) => {
    const tap = tapOf(event);
    if (!tap?.event.detail) return; // by keyboard
    const owner = ownerOf(tap);
    if (owner) drop(tap);
    last = { ...(owner ?? tap), event: tap.event };
  };
  // A keypad types as soon as a finger lands. On one that has just opened in a dialog the second half of a double tap types
  // nothing, nor does it take the focus from a field. But after a name the PIN comes as fast as the fingers go.
  const land = (event: Event) => {
    landed = tapOf(event);
    if (!landed || !last || landed.dialog === last.dialog) return;
    if (isRepeated(landed, last.event) && isAnother(landed, last)) drop(landed);
  };
  window.addEventListener('pointerdown', land, { capture: true });
  window.addEventListener('click', press, { capture: true });
}
