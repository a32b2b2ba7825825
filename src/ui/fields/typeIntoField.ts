/**
 * Changes what stands before the cursor, as typing does: the field hears of it, keeps the focus, and may refuse. A form
 * that is being sent, or may have arrived, stays as it is.
 */
export function typeIntoField(input: HTMLInputElement, change: (before: string, selected: boolean) => string): void {
  if (input.closest('[inert]')) return;
  const from = input.selectionStart ?? input.value.length;
  const to = input.selectionEnd ?? from;
  const before = change(input.value.slice(0, from), from !== to);
  const length = before.length + input.value.length - to;
  if (input.maxLength >= 0 && length > input.maxLength && length > input.value.length) return;
  if (document.activeElement !== input) input.focus({ preventScroll: true });
  input.setRangeText(before, 0, to, 'end');
  input.setSelectionRange(before.length, before.length);
  input.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Takes all out of a field. */
export function emptyField(input: HTMLInputElement): void {
  input.select();
  typeIntoField(input, () => '');
}
