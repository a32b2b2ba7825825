/*
 * With a fake reader whose read never settles, checks that a scan cancelled during the probe of
 * the reader starts no read, and that the next scan does.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { acrCcid } from '../../platform/modules/acrCcid.ts';
import { createCardScan } from './cardScan.ts';

afterEach(() => acrCcid.register(undefined));

test('a scan that is given up before the reader has answered leaves it free for the next guest', async () => {
  const readUid = vi.fn(() => new Promise<string>(() => {}));
  acrCcid.register({
    isAttached: async () => ({ attached: true, hasPermission: true, name: '' }),
    requestPermission: async () => true,
    readUid,
    cancelRead: async () => {},
  });
  const scan = createCardScan();
  const ask = () => scan.start({ mode: 'lookup', staysOpen: true, onUid: () => {}, failureText: String });
  ask();
  scan.cancel();
  // Lets the probe of the cancelled scan answer, so that a read it still began would be counted
  // below.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(readUid).not.toHaveBeenCalled();
  ask();
  await vi.waitFor(() => expect(readUid).toHaveBeenCalledOnce(), { timeout: 10_000 });
});
