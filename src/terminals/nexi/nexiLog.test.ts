import { createServer } from 'node:net';
import { expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { appendEJournal, clearNexiLog, getNexiLog, nexiLog, sendNexiLogTcp } from './nexiLog.ts';

test('what is noted before the stored log was read follows it, and the oldest goes first', async ({ service: _ }) => {
  await storage.set('nexi_opi_log', `${'x'.repeat(409600)}end`);
  nexiLog('LOGIN', 'one');
  nexiLog('LOGIN', 'two');
  const log = await getNexiLog();
  expect(log).toMatch(/^x+end\n===== \S+Z LOGIN =====\none\n\n===== \S+Z LOGIN =====\ntwo\n$/);
  expect(log).toHaveLength(409600);
  await expect.poll(() => storage.get('nexi_opi_log')).toBe(log);
  await clearNexiLog();
  expect(await getNexiLog()).toBe('');
});

test('two journal entries at once are both kept, and a support computer gets it all', async ({ service: _ }) => {
  appendEJournal('<first/>');
  appendEJournal('<sécond/>');
  nexiLog('LOGIN', 'noted');
  let received = '';
  const support = createServer((socket) => socket.setEncoding('utf8').on('data', (text) => (received += text)));
  await new Promise<void>((resolve) => support.listen(0, '127.0.0.1', resolve));
  const address = support.address();
  const port = typeof address === 'object' && address ? address.port : 0;
  const sent = await sendNexiLogTcp('127.0.0.1', port);
  await expect.poll(() => received).toHaveLength(sent);
  expect(received).toMatch(/^Velnora POS Nexi OPI Log — .*noted.*# E-JOURNAL #.*<first\/>.*<sécond\/>/s);
  support.close();
  await expect(sendNexiLogTcp('127.0.0.1', port)).rejects.toThrow('ECONNREFUSED');
});
