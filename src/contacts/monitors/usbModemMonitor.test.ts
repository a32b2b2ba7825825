/*
 * Runs the modem monitor against a simulated modem and a simulated serial port, joined by the port
 * fixture: what the monitor writes reaches the modem, and the modem's text comes back through the
 * port. Each test starts the monitor, makes something happen on the line or at the plug, and polls
 * the published state until it fits. The monitor keeps its state at module level, so the fixture
 * has to put it back after each test.
 */
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { serialPorts } from '../../../fixtures/serialPorts.ts';
import { test as atShop } from '../../../fixtures/shop.ts';
import { browserUsbModem, usbModem } from '../../platform/modules/usbModem.ts';
import { storage } from '../../platform/storage.ts';
import {
  getUsbModemState,
  setUsbModemMode,
  setUsbModemTimingsForTest,
  startUsbModemMonitor,
  startUsbModemMonitorFromStorage,
  stopUsbModemMonitor,
  USBMODEM_ENABLED_KEY,
  USBMODEM_GCI_KEY,
} from './usbModemMonitor.ts';

const is = (state: object) => until(() => expect(getUsbModemState()).toMatchObject(state));
const NINA = '0795552114';

/** The shop's modem at the browser's serial port. */
const test = atShop.extend<{ port: ReturnType<typeof serialPorts> }>({
  port: async ({ service: { modem, shop } }, use) => {
    startPayments();
    await signIn(shop);
    const port = serialPorts((text) => modem.receive(text));
    modem.onText = port.say;
    modem.ringEveryMs = 40;
    usbModem.register(browserUsbModem(port.serial));
    await use(port);
    // Stopping comes first: while the monitor runs and is ready, the change of mode would set the
    // modem up again. With it off, "auto" only forgets the learned code. The module goes last,
    // because stopping still closes the modem through it.
    stopUsbModemMonitor();
    setUsbModemMode('auto');
    usbModem.register(undefined);
  },
});

beforeEach(() => {
  vi.stubGlobal('navigator', { userActivation: { isActive: true } });
  // A call ends after 200 ms without news, well above the 40 ms between rings, so a ringing phone
  // stays one call.
  setUsbModemTimingsForTest({ callEndMs: 200, cmdTimeoutMs: 300, attachDelayMs: 20 });
});
afterEach(() => void vi.unstubAllGlobals());

// The port fixture is not asked for, so no module is registered. The monitor fails before its
// first await, and the state can be checked at once.
test('without anything that drives a modem, it says so', () => {
  startUsbModemMonitor();
  expect(getUsbModemState()).toMatchObject({ status: 'error', error: 'native_missing' });
  stopUsbModemMonitor();
});

test('on an ETSI line the first call has no number, and the next one does', async ({ service, port: _ }) => {
  const { modem, shop } = service;
  modem.line = 'etsi';
  startUsbModemMonitor();
  await is({ status: 'ready', gci: 'B5', learned: false });
  modem.ring(NINA);
  await new Promise((resolve) => setTimeout(resolve, 100));
  modem.hangUp();
  await is({ gci: 'A6', retrying: true });
  expect(shop.callerEvents).toEqual([]);

  modem.message = 'SDMF';
  modem.ring(NINA);
  await until(() => expect(shop.callerEvents).toMatchObject([{ matched: 'contact' }]));
  modem.ring(NINA);
  modem.hangUp();
  // Needs no waiting: the code is learned before the caller is looked up, so a shown caller means
  // that it is set.
  expect(getUsbModemState()).toMatchObject({ learned: true, retrying: false });
  await until(async () => expect(await storage.get(USBMODEM_GCI_KEY)).toBe('A6'));

  stopUsbModemMonitor();
  // The switch is stored without being awaited; read too early, it could still be "1" and start
  // the monitor.
  await until(async () => expect(await storage.get(USBMODEM_ENABLED_KEY)).toBe('0'));
  await startUsbModemMonitorFromStorage();
  expect(getUsbModemState().status).toBe('off');
  startUsbModemMonitor();
  await is({ status: 'ready', gci: 'A6', learned: true });
  setUsbModemMode('bell');
  await is({ status: 'ready', gci: 'B5', learned: false });
  // Back to "auto" forgets A6, so the modem begins with B5 again instead of the code learned
  // before.
  setUsbModemMode('auto');
  await is({ status: 'ready', gci: 'B5', learned: false });
  // NINA rang twice with her number sent, but a repeated number is not looked up again.
  expect(shop.callerEvents).toHaveLength(1);
});

test('a withheld number shows nobody, and still proves the line', async ({ service: { modem, shop }, port }) => {
  startUsbModemMonitor();
  await is({ status: 'ready' });
  port.garble();
  // An empty number still counts as a caller message: it teaches the code, then returns before the
  // lookup.
  modem.ring('');
  await is({ learned: true });
  expect(shop.callerEvents).toEqual([]);
});

test('a modem that is unplugged comes back by itself', async ({ port }) => {
  startUsbModemMonitor();
  await is({ status: 'ready' });
  port.unplug();
  await is({ status: 'searching', gci: null });
  port.plugIn();
  await is({ status: 'ready' });
});

test('somebody has to allow the modem, by a tap', async ({ port }) => {
  port.refuse();
  startUsbModemMonitor();
  await is({ status: 'error', error: 'permission_denied' });
  port.refuse(false);
  vi.stubGlobal('navigator', { userActivation: { isActive: false } });
  // After an error a change of mode connects again, here without the user gesture that browsers
  // demand before a page may ask for a port.
  setUsbModemMode('auto');
  await is({ status: 'searching' });
  vi.stubGlobal('navigator', { userActivation: { isActive: true } });
  startUsbModemMonitor();
  await is({ status: 'ready' });
});

test('a modem that hangs is told by the command that it did not answer', async ({ service: { modem }, port }) => {
  modem.isSilent = true;
  startUsbModemMonitor();
  await is({ status: 'error', error: 'ATZ: TIMEOUT' });
  setUsbModemMode('auto');
  await is({ status: 'starting' });
  port.unplug();
  await is({ status: 'searching' });
  // Longer than the 300 ms command timeout, so a late TIMEOUT of the interrupted ATZ would show up
  // as an error here.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(getUsbModemState()).toMatchObject({ status: 'searching', error: null });
});
