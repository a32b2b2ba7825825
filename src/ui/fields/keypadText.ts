/** The text after a digit or the point on the keypad. */
export function typeOnKeypad(text: string, key: string, integerOnly: boolean): string {
  if (integerOnly) return text + key;
  if (key === '.') return text.includes('.') ? text : `${text || '0'}.`;
  if (/\..{2}/.test(text)) return text;
  return text === '0' ? key : text + key;
}
