import { fieldsOf, isRecord, tidyJson } from '../platform/outsideData.ts';
import type { OrderRecord } from './orders/orderRecord.ts';
import { readOrder } from './orders/readOrder.ts';
import { isReport } from './queue/queueableWrites.ts';

/*
 * What a request is answered with. Much lies between the register and the service, and some of it answers in its place: a
 * provider's page, a sign-in for guests, a router that breaks off in the middle. It reports success and has passed on
 * nothing, or not the whole answer. So an answer that is not what was asked for is none: the register asks again, a write
 * under the key that it had.
 */

/** What money, goods or a sign-in hang on counts with its record, which holds at least one of these fields. */
const RECORDS: readonly (readonly [request: RegExp, fields: readonly string[]])[] = [
  [/^GET \/pos\/(orders|tickets)\/(?!stats$)[^/]+$/, ['id', 'status', 'items', 'payments', 'firedCourses']],
  [/^GET \/pos\/shift\/current$/, ['id', 'sinceDate', 'totalRevenueCents', 'orderCount', 'expectedCashCents']],
  [/^POST \/pos\/orders(\/save-ticket)?$/, ['id']],
  [/^POST \/pos\/(orders|tickets)\/[^/]+\/pay$/, ['id']],
  [
    /^POST \/pos\/orders\/[^/]+\/refund$/,
    ['storno', 'refundCents', 'cashRefundCents', 'cardRefundCents', 'customerCardRefund', 'giftCard'],
  ],
  [/^POST \/pos\/purchases$/, ['id']],
  [/^POST \/pos\/vouchers$/, ['voucher']],
  [/^POST \/(pos\/pin\/login|auth\/login|auth\/verify-2fa)$/, ['token', 'user', 'requires2FA']],
  [/^POST \/pos\/.+\/debit$/, ['holdId']],
  [/^PUT \/pos\/orders\/[^/]+\/split-update$/, ['splitUpdate', 'splitUpdateSkipped', 'id']],
  [/^POST \/pos\/shift\/close$/, ['id', 'reportNumber', 'totalRevenueCents', 'cashCountCents', 'detail']],
];

/**
 * Lists of which an empty one is believed: no table is taken, nobody has a bill open, nobody is there to unlock the
 * register. What holds no list does not say that.
 */
const LISTS =
  /^GET \/(pos\/(tables|tickets|orders|qr\/orders|staff|business-customers|tables\/handover\/mine)|owner\/orders(\/kds)?)$/;

/** What these answer with is an order or ticket, perhaps with more around it. */
const ORDERS = /^(GET|POST|PUT) \/pos\/(orders|tickets)(\/[^/]+(\/(pay|split-update))?)?$/;

/** Says nothing when nobody works. And a change of a printer waits in the queue until the service has said yes. */
const MAY_BE_SILENT = /^(GET \/pos\/shifts\/current|(POST|PUT|DELETE) \/pos\/printers(\/.+)?)$/;

function isAskedFor(request: string, content: unknown): boolean {
  const isRead = request.startsWith('GET');
  if (isRead && content === null) return true; // there is none
  const record = RECORDS.find(([pattern]) => pattern.test(request));
  if (record) return record[1].some((field) => fieldsOf(content)[field] != null);
  if (LISTS.test(request)) return [content, ...Object.values(fieldsOf(content))].some(Array.isArray);
  // Of most writes nothing is read.
  return !isRead || isRecord(content) || Array.isArray(content);
}

/**
 * Whether an answer without content says enough. A 204 does, where the service only has to say that something is done. With a
 * 200 anybody on the way says nothing: then rooms look for what was done.
 */
const maySayNothing = (request: string, status: number): boolean =>
  MAY_BE_SILENT.test(request) || (status === 204 && !request.startsWith('GET') && isAskedFor(request, null));

function contentOf(text: string): unknown {
  try {
    return tidyJson(text);
  } catch {
    return undefined;
  }
}

/**
 * The content of an answer that reports success, to a request such as "GET /pos/menu"; undefined when it is no answer to that.
 * Whoever asks for an order gets it whole.
 */
export function askedFor(request: string, text: string, status = 200): unknown {
  const content = contentOf(text);
  const [method, path = ''] = request.split(' ');
  if ((method !== 'GET' && isReport(path)) || (!text && maySayNothing(request, status))) return content ?? null;
  if (content === undefined || !isAskedFor(request, content)) return undefined;
  return (ORDERS.test(request) && readOrder(content as OrderRecord)) || content;
}
