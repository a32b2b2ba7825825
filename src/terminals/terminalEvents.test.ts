import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../demo/shop.ts';
import { test } from '../../fixtures/shop.ts';
import { credentials } from '../platform/credentials.ts';
import { storage } from '../platform/storage.ts';
import { setApiSession } from '../service/api.ts';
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

async function signIn({ sessions }: Shop): Promise<void> {
  sessions.token = 'aylin';
  await credentials.set('auth_token', 'token');
}

test('an event is on the device until it is sent, and of two that are alike both arrive', async ({ service }) => {
  const { shop } = service;
  await signIn(shop);
  const received: unknown[] = [];
  const onDevice: ReturnType<typeof waiting>[] = [];
  shop.terminalEvents.push = (event) => {
    onDevice.push(waiting());
    return received.push(event);
  };
  reportTimTxEvent(event('leg'));
  reportTimTxEvent(event('leg'));
  await flushTimTxEventBacklog();
  expect(notes(received)).toEqual(['leg', 'leg']);
  expect(await Promise.all([...onDevice, waiting()])).toEqual([['leg', 'leg'], ['leg'], []]);
});

test('events that could not be sent go first, and only the last fifty are kept', async ({ service: { shop } }) => {
  await signIn(shop);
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
