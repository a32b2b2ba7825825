/** Keys that follow each other this fast, and so many of them, come from a scanner and not from a hand. */
const MOST_BETWEEN_MS = 50;
const FEWEST_KEYS = 4;
/** Within this time after any key, Enter comes from a scanner. */
const ENTER_WITHIN_MS = 100;
/**
 * A slow scanner or a busy device pauses so long within a code, or before its Enter; what was typed before a longer pause
 * is something else.
 */
const MOST_PAUSE_MS = 200;

/** Tells by name and time what a key belongs to. */
export function createKeyWatch() {
  let burst = 0;
  let typedAt = Number.NEGATIVE_INFINITY;
  let lastKeyAt = Number.NEGATIVE_INFINITY;
  let isEnded = true;
  let isScan = false;
  return (key: string, at: number, isHeld = false) => {
    /** So soon after another key that a button must not take it for a press. */
    const follows = at - lastKeyAt <= (isScan ? MOST_PAUSE_MS : ENTER_WITHIN_MS);
    lastKeyAt = at;
    const begins = isEnded || isHeld || at - typedAt > MOST_PAUSE_MS;
    isEnded = key === 'Enter' || (isEnded && key.length > 1);
    if (key.length === 1) {
      burst = !isHeld && at - typedAt <= MOST_BETWEEN_MS ? burst + 1 : 1;
      typedAt = at;
      // What a scanner types after a pause is still its code, however few keys are left.
      isScan = burst >= FEWEST_KEYS || (isScan && !begins);
    }
    const scanned = isScan && at - typedAt <= MOST_PAUSE_MS;
    /** `burst` counts the keys that came as one, with this one; `begins`: it goes on with nothing that was typed before. */
    return { follows, scanned, burst, begins };
  };
}

type TextField = HTMLInputElement | HTMLTextAreaElement;

const textFieldOf = (target: EventTarget | null): TextField | null =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement ? target : null;

/** Whether a scanner is meant to type into this. */
export const takesCodes = (target: EventTarget | null): boolean =>
  ['codes', 'scans'].includes(textFieldOf(target)?.dataset.typed ?? '');
const takesScans = (field: TextField): boolean => field.dataset.typed === 'scans';

/** Where the last keys went, and what stood there before. */
let typedInto:
  | { field: TextField; before: string; from: number | null; to: number | null; isTakenBack?: boolean }
  | undefined;

/** What stands there gives way to a scan of which these keys were typed so far. */
function makeRoomForScan(field: TextField, typed: string): void {
  if (typedInto?.field !== field || !typedInto.before || field.value === typed) return;
  field.setRangeText(typed, 0, field.value.length, 'end');
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Takes what a scanner has just typed back out of the field that had the focus, and keeps the rest of that code out. */
export function takeBackScan(): void {
  if (!typedInto) return;
  const { field, before, from, to } = typedInto;
  typedInto.isTakenBack = true;
  if (field.value === before) return;
  field.setRangeText(before, 0, field.value.length);
  field.setSelectionRange(from, to);
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Whether what was scanned last stands in a field, such as a name or a note. */
export const isScanKept = (): boolean =>
  !!typedInto && !typedInto.isTakenBack && typedInto.field.value !== typedInto.before;

/** Gives the focus to a field that waits for what is typed or scanned, unless another one has it. */
function wakeField({ key, target, ctrlKey, altKey, metaKey }: KeyboardEvent): TextField | null {
  if (key.length > 1 || key === ' ' || ctrlKey || altKey || metaKey || !(target instanceof Element)) return null;
  const fields = (target.closest('dialog') ?? document).querySelectorAll<HTMLInputElement>('input[data-awaits-keys]');
  const waiting = [...fields].filter((one) => (!one.value || takesScans(one)) && one.checkVisibility());
  const field = waiting.find(({ value }) => !value) ?? waiting[0];
  field?.focus();
  if (field?.value) field.select();
  return field ?? null;
}

/**
 * A scanner types wherever the focus is, and then presses Enter. That must press no button, such as one more of the last
 * product or "Kassieren", sell 76 tons of cheese, nor confirm what somebody was typing. Fields for codes take it as it is.
 */
export function keepScansInPlace(): void {
  const watch = createKeyWatch();
  let typed = '';
  const take = (event: KeyboardEvent) => {
    if (event.isComposing) return;
    const { key } = event;
    const field = textFieldOf(event.target) ?? wakeField(event);
    const { follows, scanned, burst, begins } = watch(key, event.timeStamp, event.repeat);
    // A dialog may open in the middle of a code, and its field gets the rest.
    if (key.length === 1 && (begins || field !== typedInto?.field))
      typedInto = field
        ? { field, before: field.value, from: field.selectionStart, to: field.selectionEnd }
        : undefined;
    if (key.length === 1) typed = begins ? key : typed + key;
    if (field && takesScans(field) && scanned && burst === FEWEST_KEYS) makeRoomForScan(field, typed.slice(0, -1));
    const isForNumbers = field?.dataset.typed === 'numbers';
    if (isForNumbers && scanned && burst === FEWEST_KEYS) takeBackScan();
    const isMisplaced = field
      ? scanned && (key === 'Enter' ? !takesCodes(field) : key.length === 1 && (isForNumbers || typedInto?.isTakenBack))
      : follows && (key === 'Enter' || key === ' ');
    if (!isMisplaced) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener('keydown', take, { capture: true });
}
