import { now } from '../../platform/clock.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storedMarker } from '../../platform/storedValues.ts';
import { chargeMarker, type OpenCharge } from '../openCharge.ts';
import type { NexiConfig } from './nexiConfig.ts';
import { nexiLog } from './nexiLog.ts';
import type { OpiRequest } from './opiRequests.ts';
import { attributeOf, elementText, readCents, startTag } from './opiText.ts';

const MONEY_TYPES = ['CardPayment', 'PaymentRefund', 'PaymentReversal'];

/** A request that the terminal may have carried out. There is at most one. */
export interface NexiPendingMarker extends OpenCharge {
  /** Empty until a request goes out. */
  requestId: string;
  /** The request's type, where it moves money. */
  kind?: string;
  reference?: string;
  /** Only this terminal knows. */
  terminalIp?: string;
}

/** What is kept of a charge through each request that it takes. */
export type BegunCharge = Pick<OpenCharge, 'at' | 'sale'>;

const cardRequestTag = ({ xml }: OpiRequest): string => startTag(xml, 'CardServiceRequest') ?? '';

export const movesMoney = (request: OpiRequest): boolean =>
  MONEY_TYPES.includes(attributeOf(cardRequestTag(request), 'RequestType') ?? '');

export function pendingFromRequest(request: OpiRequest, config?: NexiConfig, charge?: BegunCharge): NexiPendingMarker {
  const head = cardRequestTag(request);
  const kind = attributeOf(head, 'RequestType');
  const reference = attributeOf(head, 'ReferenceNumber');
  return {
    requestId: request.id,
    amountCents: readCents(elementText(request.xml, 'TotalAmount')) ?? 0,
    at: new Date(now()).toISOString(),
    ...(kind && MONEY_TYPES.includes(kind) && { kind }),
    ...(reference !== undefined && { reference }),
    ...(config && { terminalIp: config.terminalIp }),
    ...charge,
  };
}

export const nexiPendingIsRefund = ({ kind }: NexiPendingMarker): boolean =>
  kind === 'PaymentRefund' || kind === 'PaymentReversal';

const marker = storedMarker<NexiPendingMarker>('nexi_pending_request', (stored) =>
  isRecord(stored) && typeof stored.requestId === 'string' ? (stored as unknown as NexiPendingMarker) : undefined,
);

export const nexiMarker = chargeMarker(marker, {
  nameOf: (pending) => (nexiPendingIsRefund(pending) ? null : pending.requestId),
  begun: ({ id: _namedByTheRequest, ...charge }) => ({ ...charge, requestId: '', kind: 'CardPayment' }),
});

/** Rejects when the device cannot read it: that is no proof that there is none. */
export const getNexiPending = (): Promise<NexiPendingMarker | null> => marker.read();

/** Answers whether it is on disk; never rejects. */
export async function setNexiPending(pending: NexiPendingMarker | null): Promise<boolean> {
  const stored = await marker.change(() => pending);
  if (!stored) nexiLog('PENDING MARKER', `${pending ? 'Schreiben' : 'Entfernen'} fehlgeschlagen`);
  return stored;
}

export const clearNexiPending = async (): Promise<void> => void (await setNexiPending(null));

/** The refund of this name is booked, also where the terminal has never said what became of it. */
export const clearNexiRefundPending = async (reference: string): Promise<void> =>
  void (await marker.change((pending) =>
    pending && nexiPendingIsRefund(pending) && pending.reference === reference ? null : pending,
  ));

export const clearNexiPendingIf = async (requestId: string): Promise<void> =>
  void (await marker.change((pending) => (pending?.requestId === requestId ? null : pending)));
