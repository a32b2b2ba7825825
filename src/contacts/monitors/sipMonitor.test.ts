/*
 * Runs the SIP monitor against a played adapter and plain sockets, and checks calls, answers, a
 * port that is taken and connections that are cut. Two tables below try the message functions
 * without a network. The monitor's server and status are shared by the whole module, so each test
 * that starts it also stops it.
 */
import { connect } from 'node:net';
import { expect } from 'vitest';
import { signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { buildResponse, extractCaller } from './sipMessage.ts';
import { getSipStatus, startSipMonitor, startSipMonitorFromStorage, stopSipMonitor } from './sipMonitor.ts';

const is = (status: string) => until(() => expect(getSipStatus()).toBe(status));

test('an adapter passes calls on, and hears each time that nobody picks up', async ({ service: { shop, adapter } }) => {
  startPayments();
  await signIn(shop);
  startSipMonitor();
  // A start right after another, as at a sign-in, finds the port free.
  await startSipMonitorFromStorage();
  // The status says "listening" before the port is open, so the question is repeated until an
  // answer comes.
  await until(async () => {
    adapter.ask();
    expect(adapter.answers).toContain('SIP/2.0 200 OK');
  });
  // Four requests give two events: the empty one names nobody and the third repeats a number. Each
  // is still answered as busy.
  for (const phone of ['+41795552114', '', '+41795552114', '0525557031']) await adapter.ring(phone);
  await until(() => expect(shop.callerEvents).toHaveLength(2));
  await until(() => expect(adapter.answers.filter((line) => line === 'SIP/2.0 486 Busy Here')).toHaveLength(4));
  expect(shop.callerEvents.map(({ phone }) => phone).sort()).toEqual(['+41 79 555 21 14', '0525557031']);

  // Switched off, it hears nothing more, not even on a connection that the adapter would keep for days.
  expect(adapter.isConnected()).toBe(true);
  stopSipMonitor();
  await until(() => expect([getSipStatus(), adapter.isConnected()]).toEqual(['off', false]));
});

test('another program has the port', async ({ service: { adapter } }) => {
  await adapter.takePort();
  startSipMonitor();
  await is('error');
  adapter.leavePort();
  // A failed start is not tried again by itself.
  startSipMonitor();
  await is('listening');
  stopSipMonitor();
});

test('whoever says nothing, or far too much, is cut off', async ({ service: { adapter } }) => {
  startSipMonitor();
  const opened = () =>
    until(
      () =>
        new Promise((resolve, reject) => {
          const socket = connect(adapter.port, '127.0.0.1', () => resolve(socket)).on('error', reject);
        }),
    ) as Promise<ReturnType<typeof connect>>;
  const isCut = (socket: ReturnType<typeof connect>) => until(() => expect(socket.closed).toBe(true));
  const talker = await opened();
  // 700 requests of 25 bytes make 17,500, above the limit of 16,384. Reading on with `resume` lets
  // the socket notice its end.
  talker.resume().write('OPTIONS sip:a SIP/2.0\r\n\r\n'.repeat(700));
  await isCut(talker);
  // The idle time of 30 seconds starts when a connection is accepted, so the clock changes before
  // the silent one opens.
  setClock(quickClock(100));
  await isCut((await opened()).resume());
  setClock();
  stopSipMonitor();
});

// The address wins if it has three digits in a row, else the quoted name is tried. "%2B" is
// decoded to "+".
test.each([
  ['"Meier" <sip:+41794123308@192.168.1.50>;tag=1', '+41794123308'],
  ['<SIP:%2B41794123308;phone-context=x@y>', '+41794123308'],
  ['"079 412 33 08" <sip:line1@192.168.1.50>', '079 412 33 08'],
  ['sip:0794123308', '0794123308'],
  ['"Anonymous" <sip:anonymous@anonymous.invalid>', null],
  ['"12" <sip:34@host>', null],
  ['', null],
])('%j comes from %j', (from, caller) => expect(extractCaller(from)).toBe(caller));

// Of two headers with the same meaning the first counts, here the short "v". The two empty strings
// are the blank line that ends the answer.
test('an answer carries the headers of its request, with their whole names', () => {
  const request = ['INVITE sip:a SIP/2.0', 'v: one', 'Via: two', 'f: <sip:b>', 'T : <sip:a>', 'i: 7', 'cseq: 1 INVITE'];
  expect(buildResponse(request.join('\r\n'), '486 Busy Here', 'pos1').split('\r\n')).toEqual([
    'SIP/2.0 486 Busy Here',
    'Via: one',
    'From: <sip:b>',
    'To: <sip:a>;tag=pos1',
    'Call-ID: 7',
    'CSeq: 1 INVITE',
    'Content-Length: 0',
    '',
    '',
  ]);
  // A tag that is there already stays alone, in whatever case it is written.
  expect(buildResponse('OPTIONS sip:a\r\nTo: <sip:a>;TAG=x', '200 OK', 'pos')).toContain('To: <sip:a>;TAG=x\r\n');
});
