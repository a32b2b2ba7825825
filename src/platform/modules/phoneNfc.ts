import { onForeground } from '../foreground.ts';

/** The reader that is built into a phone or tablet. */
export interface PhoneNfc {
  isSupported(): boolean;
  /** False while it is switched off. */
  isEnabled(): boolean;
  /** The number of the next card that is held to the device. Rejects when it cannot read, or was told to stop. */
  readTag(stop: AbortSignal): Promise<string>;
}

/** What the browser engine has of Web NFC, on Android only. */
interface TagReader extends EventTarget {
  scan(options: { signal: AbortSignal }): Promise<void>;
}
type TagReaderClass = new () => TagReader;

/** It tells that there is no reader, or that it is switched off, only by refusing a scan. */
function browserNfc(Reader: TagReaderClass): PhoneNfc {
  let refusedAs: string | undefined;
  // Meanwhile somebody may have switched it on in the device's settings.
  onForeground(() => {
    refusedAs = undefined;
  });
  return {
    isSupported: () => refusedAs !== 'NotSupportedError',
    isEnabled: () => refusedAs === undefined,
    readTag: async (signal) => {
      const reader = new Reader();
      const found = new Promise<string>((resolve, reject) => {
        reader.addEventListener('reading', (event) =>
          resolve((event as Event & { serialNumber?: string }).serialNumber ?? ''),
        );
        signal.addEventListener('abort', () => reject(signal.reason));
      });
      found.catch(() => {}); // the scan may fail first
      try {
        await reader.scan({ signal });
      } catch (error) {
        const name = (error as Error | undefined)?.name;
        if (name === 'NotSupportedError' || name === 'NotReadableError') refusedAs = name;
        throw error;
      }
      return found;
    },
  };
}

let reader: PhoneNfc | undefined;

/** None where the browser engine has no Web NFC. */
export function phoneNfc(): PhoneNfc | undefined {
  const Reader = (globalThis as { NDEFReader?: TagReaderClass }).NDEFReader;
  if (Reader) reader ??= browserNfc(Reader);
  return reader;
}
