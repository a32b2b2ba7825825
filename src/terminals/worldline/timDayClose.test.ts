/*
 * Plays the start of the day against a fake terminal, to show that a card payment and the day
 * close keep out of each other's way. Listing logs and taking the balance hang until the test
 * calls `end`, so it can step in at a chosen moment. `asked` records the calls in their order. The
 * last test covers an address that comes from the service.
 */
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { credentials } from '../../platform/credentials.ts';
import { type WorldlineTimModule, worldlineTim } from '../../platform/modules/worldlineTim.ts';
import { storage } from '../../platform/storage.ts';
import { acquireTerminalLock } from '../terminalLock.ts';
import { startWorldline } from './startWorldline.ts';
import { checkWordline, worldlineDriver } from './worldlineDriver.ts';
import { worldlineRefunds } from './worldlineRefunds.ts';

const talk = { say: () => {}, print: () => {} };
const asked: string[] = [];
/** Lets the terminal end what it is at. */
let end: () => void = () => {};
/**
 * Each call puts its own resolver into `end`, so `end` frees the latest call that hangs.
 */
const slowly = (name: string) => async () => {
  asked.push(name);
  await new Promise<void>((resolve) => {
    end = resolve;
  });
  return {};
};

beforeEach(() => {
  asked.length = 0;
  vi.spyOn(console, 'log').mockImplementation(() => {});
  worldlineTim.register({
    connect: async () => void asked.push('connect'),
    balance: slowly('balance'),
    listLogFiles: slowly('logs'),
    getStatus: async () => ({ busy: false }),
  } as unknown as WorldlineTimModule);
});
afterEach(() => worldlineTim.register(undefined));

test('the first guest of the morning does not run into the day close', async ({ service }) => {
  expect(service.url).toBeDefined();
  await storage.set('wordline_terminal_ip', '10.0.0.9');
  startWorldline();
  await until(() => expect(asked).toEqual(['logs']));
  // A card is charged while the logs are sent.
  const release = acquireTerminalLock('worldline');
  // The log listing ends while the lock is held. The start must now wait before it connects; the
  // 50 ms give a wrong connect time to show up.
  end();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(asked).toEqual(['logs']);
  release();
  await until(() => expect(asked).toEqual(['logs', 'connect', 'balance']));

  // The next one waits until the close is done.
  await checkWordline();
  // The balance still hangs, so the day close is running. Emptying the list leaves just what
  // happens from here on.
  asked.length = 0;
  const prepared = worldlineDriver.prepare?.(talk);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(asked).toEqual([]);
  // The close is marked as ended before the second log upload, so `prepare` goes on although that
  // listing hangs again. The listing may be recorded too, hence `toContain`.
  end();
  expect(await prepared).toBe(null);
  expect(asked).toContain('connect');
});

test('a terminal whose address the service keeps gives money back too', async ({ service: { shop } }) => {
  await storage.remove('wordline_terminal_ip');
  shop.cardProviders.worldline = { terminalIp: '10.0.0.9', terminalPort: 7784 } as never;
  shop.sessions.token = 'aylin';
  await credentials.set('auth_token', 'token');
  expect(await worldlineRefunds.missing({ terminalRef: '' })).toBe(null);
});
