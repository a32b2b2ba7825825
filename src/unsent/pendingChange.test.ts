/*
 * Checks which queued or refused writes count as a change of a given ticket, and which text staff
 * then read. The first two tests pass the lists in directly; the last goes through the queue store
 * and reads the alert from the notice store.
 */
import { expect, test } from 'vitest';
import { useNoticeStore } from '../platform/notices.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { alertIfTicketPendingOffline, pendingChangeForTicket } from './pendingChange.ts';

const ticket = { id: 'o1', ticketNumber: 'T 7' };
const write = (url: string, data?: object, method = 'POST') => ({
  id: url,
  method,
  url,
  data,
  createdAt: 1,
  attempts: 0,
});

// Orders are matched by id and tickets by their decoded number, as a whole: o12 is not o1, and
// T%2071 is not "T 7". A lone % cannot be decoded and must give no match instead of an error.
test.each<[string, string | undefined, object?]>([
  ['/pos/orders/save-ticket?lang=de', 'repark', { orderId: 'o1' }],
  ['/pos/orders/save-ticket', undefined, { orderId: 'o2' }],
  ['/pos/orders/save-ticket', undefined],
  ['/pos/orders/o1/void', 'void'],
  ['/pos/orders/o1/split-update?x=1', 'split'],
  ['/pos/orders/o1/print-log', undefined],
  ['/pos/orders/o12/void', undefined],
  ['/pos/tickets/T%207/pay', 'pay'],
  ['/pos/tickets/T%207/move/3', 'ticket'],
  ['/pos/tickets/T%2071/pay', undefined],
  ['/pos/tickets/%/pay', undefined],
  ['/pos/orders', undefined, { orderId: 'o1' }],
])('%s is a change of the ticket: %s', (url, kind, data) => {
  expect(pendingChangeForTicket([write(url, data)], [], ticket)?.kind).toBe(kind);
});

// An empty id must not match a save that has no orderId either, or each new ticket would look like
// a change of this one.
test('what the service refused comes first, and nothing fits a ticket without id and number', () => {
  const queue = [write('/pos/tickets/T%207/pay')];
  expect(pendingChangeForTicket(queue, [write('/pos/orders/o1/void')], ticket)).toMatchObject({ source: 'failed' });
  expect(pendingChangeForTicket(queue, [], { orderId: 'o1' })).toBeNull();
  expect(pendingChangeForTicket([write('/pos/orders/save-ticket', {})], [], {})).toBeNull();
});

// The limit lies between the two rows: at 7 tries the entry still counts as waiting, at 8 as
// stuck.
test.each([
  [7, /wird automatisch gesendet/],
  [8, /^Senden mehrfach abgelehnt/],
])('after %i refused tries staff read who sends it', (attempts, text) => {
  useOfflineQueueStore.setState({ queue: [{ ...write('/pos/tickets/T%207/pay'), attempts }] });
  expect(alertIfTicketPendingOffline(ticket)).toBe(true);
  expect(useNoticeStore.getState().alerts.at(-1)?.text).toMatch(text);
});
