/** Puts a text on the clipboard. */
export const copyText = (text: string): Promise<void> => navigator.clipboard.writeText(text);
