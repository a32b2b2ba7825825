import { afterEach, beforeEach, expect, test } from 'vitest';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { setClock } from '../../platform/clock.ts';
import { type AcrCcidModule, acrCcid } from '../../platform/modules/acrCcid.ts';
import { cancelCardScan, nfcAvailable, readCardUid } from './cardReader.ts';
import { normalizeCardUid } from './cardUid.ts';

/**
 * The code has to sit on the error itself, because acrReadUid takes it from there and would
 * otherwise report "ACR_ERROR".
 */
const failure = (code: string) => Object.assign(new Error(code), { code });

/** A reader at the USB port, and what happens there. */
function plugIn({ hasPermission = true, allows = true } = {}) {
  // Until readUid is called both functions do nothing, so a card held too early is lost.
  let card = { take: (_uid: string) => {}, fail: (_error: Error) => {} };
  const module: AcrCcidModule = {
    isAttached: async () => ({ attached: true, hasPermission, name: '' }),
    requestPermission: async () => allows,
    readUid: () =>
      new Promise((take, fail) => {
        // The read stays open until the test calls hold or fail, and a later read replaces the
        // functions, so both act on the latest read.
        card = { take, fail };
      }),
    // It rejects the open read, as a cancel at the reader would. On a read that has already
    // settled the rejection has no effect.
    cancelRead: async () => card.fail(failure('ACR_CANCELLED')),
  };
  acrCcid.register(module);
  return { hold: (uid: string) => card.take(uid), fail: (code: string) => card.fail(failure(code)) };
}

/** The browser engine of a phone, with its reader switched on or off. */
class PhoneReader extends EventTarget {
  /**
   * Static, because the tested code makes its own reader and the test has no other way to reach
   * it.
   */
  static shown: PhoneReader | undefined;
  /**
   * The error name that the next scan throws. It stays set until a test or beforeEach clears it.
   */
  static refusal: string | undefined;

  /**
   * As in Web NFC, the promise settles when scanning has begun, and cards arrive later as
   * "reading" events.
   */
  async scan({ signal }: { signal: AbortSignal }): Promise<void> {
    if (PhoneReader.refusal) throw Object.assign(new Error('refused'), { name: PhoneReader.refusal });
    PhoneReader.shown = this;
    // Only an abort clears the reader, so isWaiting shows whether a read has let go of the phone.
    signal.addEventListener('abort', () => {
      PhoneReader.shown = undefined;
    });
  }
}
const isWaiting = () => PhoneReader.shown !== undefined;
const holdToPhone = (serialNumber: string) =>
  PhoneReader.shown?.dispatchEvent(Object.assign(new Event('reading'), { serialNumber }));
const soon = () => new Promise((resolve) => setTimeout(resolve, 5));
/**
 * Turns the outcome into one text, such as "NFC_UNAVAILABLE ACR_NOT_ATTACHED" for code and detail.
 * It handles the rejection at once, so a read may fail before the test awaits it.
 */
const codeOf = (read: Promise<unknown>) =>
  read.then(
    () => 'read',
    ({ code, detail }) => [code, detail].filter(Boolean).join(' '),
  );

beforeEach(() => {
  PhoneReader.refusal = undefined;
  Object.assign(globalThis, { NDEFReader: PhoneReader });
});
afterEach(() => {
  acrCcid.register(undefined);
  Reflect.deleteProperty(globalThis, 'NDEFReader');
  setClock();
});

test.each([
  ['04:ab:cd ef-12', '04ABCDEF12'],
  ['Xyz', ''],
  [null, ''],
])('the number %s is known as "%s"', (text, uid) => expect(normalizeCardUid(text)).toBe(uid));

// The second read finds the first still running and gets "NFC_BUSY" without disturbing it. The
// final false proves that the phone was never asked for a card.
test('the reader at the USB port goes before the one in the device, one card at a time', async () => {
  const usb = plugIn();
  expect(await nfcAvailable()).toMatchObject({ supported: true, enabled: true, reader: 'acr', readerName: 'ACR1552' });
  const first = readCardUid();
  await soon();
  expect(await codeOf(readCardUid())).toBe('NFC_BUSY');
  usb.hold('04:a1:b2:c3');
  expect([await first, isWaiting()]).toEqual(['04A1B2C3', false]);
});

// The code passes two steps: acrReadUid wraps it unchanged, then readAtUsb translates it. In the
// second row the module still says it is attached, and only the read itself reports the loss.
test.each([
  ['ACR_TIMEOUT', 'NFC_TIMEOUT'],
  ['ACR_NOT_ATTACHED', 'NFC_UNAVAILABLE ACR_NOT_ATTACHED'],
  ['ACR_BROKEN', 'ACR_BROKEN'],
])('a read at the USB port that ends with %s fails with %s', async (code, expected) => {
  const usb = plugIn();
  const read = codeOf(readCardUid());
  await soon();
  usb.fail(code);
  expect(await read).toBe(expected);
});

// An attached reader counts as usable before permission is asked, so the refusal shows only when
// the read begins.
test('a reader that the user refuses cannot be used', async () => {
  plugIn({ hasPermission: false, allows: false });
  expect(await codeOf(readCardUid())).toBe('NFC_UNAVAILABLE ACR_NO_PERMISSION');
});

// The early read is stopped by the changed count of cancels before any reader is asked. The late
// one ends as "NFC_TIMEOUT" because readAtUsb maps "ACR_CANCELLED" to it. The next read starts
// while the late one is still ending, and must wait for it instead of failing with "NFC_BUSY".
test('after a cancel the next guest is read at once, also when it came before the reader had begun', async () => {
  const usb = plugIn();
  const early = codeOf(readCardUid());
  void cancelCardScan();
  expect(await early).toBe('NFC_CANCELLED');
  const late = codeOf(readCardUid());
  await soon();
  void cancelCardScan();
  const next = readCardUid();
  expect(await late).toBe('NFC_TIMEOUT');
  await soon();
  usb.hold('04A1B2C4');
  expect(await next).toBe('04A1B2C4');
});

test('a phone reads, gives up after its time, and leaves nothing behind', async () => {
  const timers = holdTimers();
  const read = readCardUid({ timeoutMs: 45_000 });
  await soon();
  holdToPhone('04:a1:b2:c3');
  expect(await read).toBe('04A1B2C3');
  expect([isWaiting(), timers.size]).toEqual([false, 0]);

  const nobody = codeOf(readCardUid({ timeoutMs: 45_000 }));
  await soon();
  // The test fires the timeout by hand, and the unusual 45 seconds tell the read's timer from
  // others.
  for (const timer of timers) if (timer.ms === 45_000) timer.run();
  expect([await nobody, isWaiting()]).toEqual(['NFC_TIMEOUT', false]);

  const given = codeOf(readCardUid());
  await soon();
  void cancelCardScan();
  expect(await given).toBe('NFC_CANCELLED');

  const nameless = codeOf(readCardUid());
  await soon();
  holdToPhone('');
  expect(await nameless).toBe('NFC_NO_UID');
});

test('a phone whose reader is switched off says so at the first read, and asks for no card after that', async () => {
  PhoneReader.refusal = 'NotReadableError';
  expect(await codeOf(readCardUid())).toBe('NFC_UNAVAILABLE');
  expect(await nfcAvailable()).toMatchObject({ supported: true, enabled: false, reader: 'nfc' });
  // With the refusal gone the phone would scan again, so the second "NFC_UNAVAILABLE" comes from
  // the remembered state, before a scan starts.
  PhoneReader.refusal = undefined;
  expect([await codeOf(readCardUid()), isWaiting()]).toEqual(['NFC_UNAVAILABLE', false]);
});
