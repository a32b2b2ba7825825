/** Within this time after another key, Enter comes from a scanner. */
const SCANNED_WITHIN_MS = 100;

/** Tells by name and time whether a key that presses buttons, Enter or a blank, belongs to a scanned code. */
export function createScannedKeyTest(): (key: string, at: number) => boolean {
  let lastKeyAt = Number.NEGATIVE_INFINITY;
  return (key, at) => {
    const follows = at - lastKeyAt <= SCANNED_WITHIN_MS;
    lastKeyAt = at;
    return follows && (key === 'Enter' || key === ' ');
  };
}

/**
 * A scanner types and then presses Enter, which would press the button that has the focus: one more of the last product,
 * or "Kassieren". Outside of text fields such an Enter does nothing, on every screen.
 */
export function keepScansOffButtons(): void {
  const isScanned = createScannedKeyTest();
  const press = (event: KeyboardEvent) => {
    if (!isScanned(event.key, event.timeStamp)) return;
    if (event.target instanceof Element && event.target.matches('input, textarea')) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener('keydown', press, { capture: true });
}
