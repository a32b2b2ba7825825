import { beforeEach, expect } from 'vitest';
import { test } from '../../demo/testShop.ts';
import { credentials } from '../platform/credentials.ts';
import { storage } from '../platform/storage.ts';
import { setApiSession } from '../session/api.ts';
import { flushTimTxEventBacklog, reportTimTxEvent, type TerminalTxEvent } from './terminalEvents.ts';

const event = (note: string): TerminalTxEvent => ({
  type: 'IN_DOUBT',
  source: 'POS_PAYMENT',
  amountCents: 100,
  currency: 'CHF',
  note,
});
const notes = (events: unknown[]) => events.map((each) => (each as TerminalTxEvent).note);
const waiting = async () => notes(JSON.parse((await storage.get('tim_tx_event_backlog_v1')) ?? '[]'));

beforeEach(() => setApiSession(() => ({ user: null, posLocationId: null, isLoggedIn: false, async logout() {} })));

test('events that could not be sent go first, and only the last fifty are kept', async ({ service: { shop } }) => {
  shop.sessions.token = 'aylin';
  await credentials.set('auth_token', 'token');
  shop.failures = [{ kind: 'refuse', path: 'tx-event' }];
  const before = Array.from({ length: 50 }, (_, index) => event(`${index}`));
  await storage.set('tim_tx_event_backlog_v1', JSON.stringify(before));
  for (const note of ['50', '51']) reportTimTxEvent(event(note));
  await flushTimTxEventBacklog();
  expect([(await waiting()).length, (await waiting())[0]]).toEqual([50, '2']);

  shop.failures = [];
  reportTimTxEvent(event('now'));
  await flushTimTxEventBacklog();
  expect([notes(shop.terminalEvents).length, notes(shop.terminalEvents).at(-1), await waiting()]).toEqual([
    51,
    'now',
    [],
  ]);
  expect(shop.terminalEvents.at(-1)).toMatchObject({ at: expect.any(String) });
});
