/** A finger comes down this soon and this near when it taps twice. A mouse's clicks are counted by the browser. */
const WITHIN_MS = 300;
const WITHIN_PX = 24;

interface Tap {
  event: PointerEvent;
  button: Element | null;
  inDialog: boolean;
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
  const press = (event: MouseEvent) => {
    if (!(event instanceof PointerEvent && event.target instanceof Element && event.detail)) return; // by keyboard
    const { target } = event;
    const tap = { event, button: target.closest('button'), inDialog: !!target.closest('dialog') };
    const follows = !!last && isRepeated(tap, last.event);
    const changed = tap.inDialog || last?.inDialog || last?.button?.isConnected === false;
    if (last && follows && tap.button !== last.button && (changed || hasMoved(last))) {
      last = { ...last, event };
      event.preventDefault();
      event.stopPropagation();
    } else last = tap;
  };
  window.addEventListener('click', press, { capture: true });
}
