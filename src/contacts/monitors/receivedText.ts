/** Puts together what a device sends in pieces, wherever they were cut, and hands over each part that a mark has ended. */
export function receivedText(endMark: string) {
  const decoder = new TextDecoder();
  let text = '';
  return {
    add: (bytes: Uint8Array): void => {
      text += decoder.decode(bytes, { stream: true });
    },
    /** What waits, its marks included. */
    length: (): number => text.length,
    takeParts: (): string[] => {
      const parts = text.split(endMark);
      text = parts.pop() ?? '';
      return parts;
    },
  };
}
