/** An amount as it was typed, without what groups its digits: "1'250" are not one franc. */
export const withoutThousands = (text: string): string => text.replace(/['’‘´`\s]/g, '');

/** The text after a digit or the point on the keypad. */
export function typeOnKeypad(text: string, key: string, integerOnly: boolean): string {
  if (integerOnly) return text + key;
  if (key === '.') return text.includes('.') ? text : `${text || '0'}.`;
  if (/\..{2}/.test(text)) return text;
  return text === '0' ? key : text + key;
}

/** The same in a field, before its cursor. A field takes weights and the addresses of devices too, with their points. */
export function typeInField(text: string, key: string, integerOnly: boolean): string {
  if (integerOnly) return text + key;
  if (key === '.') return /[.,]$/.test(text) ? text : `${text || '0'}.`;
  return text === '0' ? key : text + key;
}
