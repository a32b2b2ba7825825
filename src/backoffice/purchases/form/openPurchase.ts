import { toBase64 } from '../../../platform/bytes.ts';
import { fieldsOf, filledText } from '../../../platform/outsideData.ts';
import { storedMarker } from '../../../platform/storedValues.ts';
import { briefly } from '../../../platform/surely.ts';
import { uuid } from '../../../platform/uuid.ts';
import { serviceNow } from '../../../service/serviceClock.ts';

/*
 * The purchase of which nobody knows whether the service has booked it. It is on disk before it is sent: entered again after
 * a power cut, gold is bought and paid for once.
 */

interface OpenPurchase {
  key: string;
  /** Tells what was sent, and nothing of the seller. */
  digest: string;
  at: number;
}

/** Who brings the same on another day brings something else. */
const OPEN_MS = 12 * 3_600_000;

const openPurchase = storedMarker<OpenPurchase>('metal_purchase_open_v1', (stored) => {
  const { key, digest, at } = fieldsOf(stored);
  const named = { key: filledText(key), digest: filledText(digest) };
  return named.key && named.digest && typeof at === 'number' ? { key: named.key, digest: named.digest, at } : undefined;
});

async function digestOf(body: object): Promise<string> {
  const bytes = new TextEncoder().encode(JSON.stringify(body));
  return toBase64(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)));
}

/** The key under which the purchase goes out: the earlier one where the same was sent and its outcome is open. */
export async function keyForPurchase(body: object): Promise<{ key: string; isRepeated: boolean }> {
  const digest = await digestOf(body);
  const earlier = await openPurchase.read().catch(openPurchase.current);
  if (earlier?.digest === digest && serviceNow() - earlier.at < OPEN_MS) return { key: earlier.key, isRepeated: true };
  const key = uuid();
  await briefly(openPurchase.change(() => ({ key, digest, at: serviceNow() })));
  return { key, isRepeated: false };
}

/** It is clear what became of it. */
export const settlePurchase = (key: string): Promise<boolean> =>
  openPurchase.change((open) => (open?.key === key ? null : open));
