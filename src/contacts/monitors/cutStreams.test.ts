/*
 * Sends random calls over a router connection, an adapter connection and a serial modem, cut at
 * random places and preceded by random bytes, and expects each number to reach the shop once. The
 * fixture plays the host and the serial port, starts all three monitors and stops them after the
 * test. Bytes then go through the host's events or the port into the monitors, which look up the
 * caller, and the shop's list of events is compared with the numbers sent.
 */
import fc from 'fast-check';
import { expect, vi } from 'vitest';
import { signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { serialPorts } from '../../../fixtures/serialPorts.ts';
import { test as atShop } from '../../../fixtures/shop.ts';
import { host, hostEvents, useHostFunctions as playHost } from '../../platform/host.ts';
import { browserUsbModem, usbModem } from '../../platform/modules/usbModem.ts';
import { getFritzStatus, startFritzMonitor, stopFritzMonitor } from './fritzMonitor.ts';
import { startSipMonitor, stopSipMonitor } from './sipMonitor.ts';
import { getUsbModemState, startUsbModemMonitor, stopUsbModemMonitor } from './usbModemMonitor.ts';

/*
 * What the three lines send is the same call, wherever the network or the cable cuts it, and whatever stands between.
 */

const ROUTER = 1;
/**
 * The host's events carry these numbers, so each monitor gets only the bytes of its own
 * connection.
 */
const ADAPTER = 2;

/** Each line: how it tells of a call, what ends a message, and how its bytes reach the register. */
const lines = {
  router: {
    tell: (phone: string) => `24.12.26 18:42:07;RING;0;${phone};0525550100;SIP0;\r\n`,
    end: '\n',
    send: (bytes: Uint8Array) => hostEvents.tcpData(ROUTER, bytes),
  },
  adapter: {
    // The "ü" takes two bytes in UTF-8, so a cut can fall inside a letter.
    tell: (phone: string) =>
      `INVITE sip:kasse SIP/2.0\r\nFrom: "Grüezi" <sip:${phone}@box>\r\nCall-ID: ${phone}\r\n\r\n`,
    end: '\r\n\r\n',
    send: (bytes: Uint8Array) => hostEvents.tcpData(ADAPTER, bytes),
  },
  modem: {
    tell: (phone: string) => `\r\nRING\r\n\r\nNMBR = ${phone}\r\n`,
    end: '\r',
    send: (bytes: Uint8Array) => port.say(bytes),
  },
};
/**
 * The function reads `port` only when it is called, after the constant has its value.
 */
const port = serialPorts(() => port.say('\r\nOK\r\n'));

const test = atShop.extend<{ monitors: undefined }>({
  monitors: [
    async ({ service: { shop } }, use) => {
      startPayments();
      await signIn(shop);
      playHost({
        ...host(),
        tcpConnect: async () => ({ id: ROUTER }),
        tcpListen: async (wanted) => ({ id: 0, port: wanted }),
        tcpWrite: async () => null,
        tcpClose: async () => {},
      });
      vi.stubGlobal('navigator', { userActivation: { isActive: true } });
      usbModem.register(browserUsbModem(port.serial));
      startFritzMonitor('router');
      startSipMonitor();
      startUsbModemMonitor();
      // Both must be ready before the first bytes, since what comes earlier would find no
      // connection to belong to.
      await until(() => expect([getFritzStatus(), getUsbModemState().status]).toEqual(['connected', 'ready']));
      hostEvents.tcpAccepted(0, ADAPTER);
      await use(undefined);
      stopFritzMonitor();
      stopSipMonitor();
      stopUsbModemMonitor();
      usbModem.register(undefined);
      vi.unstubAllGlobals();
    },
    { auto: true },
  ],
});

/**
 * It counts on through all runs, because the monitors forget a call only after 15 seconds and
 * would drop a number used again. Equal length and rising values also keep the numbers in sorted
 * order.
 */
let lastNumber = 790_000_000;

test('calls are the same wherever their lines are cut, and among any noise', async ({ service: { shop } }) => {
  const noise = fc.uint8Array({ maxLength: 40 });
  const call = fc.record({ on: fc.constantFrom(...(Object.keys(lines) as (keyof typeof lines)[])), noise });
  const cuts = fc.array(fc.integer({ min: 1, max: 60 }), { minLength: 1, maxLength: 8 });
  await fc.assert(
    fc.asyncProperty(fc.array(call, { minLength: 1, maxLength: 6 }), cuts, async (calls, sizes) => {
      // All runs share one shop, so the events of the run before must go.
      shop.callerEvents = [];
      const phones = calls.map(({ on, noise: before }) => {
        lastNumber += 1;
        const { tell, end, send } = lines[on];
        // The end mark closes the noise as a part of its own, so that it cannot spoil the first
        // line of the call.
        const bytes = Buffer.concat([before, Buffer.from(end + tell(`0${lastNumber}`))]);
        for (let at = 0, piece = 0; at < bytes.length; piece += 1) {
          // The sizes repeat in turn: with 3 and 10 the pieces have 3, 10, 3, 10 bytes and so on.
          const size = sizes[piece % sizes.length] ?? 1;
          send(new Uint8Array(bytes.subarray(at, at + size)));
          at += size;
        }
        return `0${lastNumber}`;
      });
      await vi.waitFor(() => expect(shop.callerEvents.map(({ phone }) => phone).sort()).toEqual(phones), {
        timeout: 10_000,
        interval: 5,
      });
    }),
    { numRuns: 60 },
  );
});
