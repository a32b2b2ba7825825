/*
 * Measures in this process how soon a kiosk order is on paper: at the kitchen printer, beside the
 * same bytes sent bare, and at the bar while the kitchen printer stays silent. The first figure
 * starts service and host and signs in; the second builds on that and shuts all of it down, so
 * their order matters. In both, a run is over when the printer's list of sheets has grown.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { orderArrives } from '../demo/arrivals.ts';
import { startDemoService } from '../demo/service.ts';
import { createHostFunctions } from '../host/functions.ts';
import { receiveNewOrder } from '../src/orders/incomingOrders.ts';
import { credentials } from '../src/platform/credentials.ts';
import { hostEvents, useHostFunctions as playHost } from '../src/platform/host.ts';
import { setServiceAddress } from '../src/platform/serviceAddress.ts';
import { buildKitchenBon } from '../src/printing/kitchen/kitchenBon.ts';
import { type PrinterConfig, usePrinterStore } from '../src/printing/printerStore.ts';
import { waitForAutoPrint } from '../src/printing/printMemories.ts';
import { setAutoPrintChannelEnabled } from '../src/printing/printSwitches.ts';
import { sendPayload } from '../src/printing/transports/printRaw.ts';
import type { Figure } from './figure.ts';

let service: Awaited<ReturnType<typeof startDemoService>>;
let host: ReturnType<typeof createHostFunctions>;
let dataDir: string;
let printer: PrinterConfig;
let bon: Uint8Array;

const kioskOrder = () => orderArrives(service.shop, { source: 'KIOSK' }, { tagessuppe: 2, kaesewaehe: 1 });

/** From now until the printer has the bon. */
async function untilPrinted(begin: () => unknown): Promise<number> {
  const { sheets } = service.kitchenPrinter;
  const before = sheets.length;
  const start = performance.now();
  // Started without waiting, since the sheet may be there before the sender is done. The remainder
  // is awaited after the clock has stopped, so that it does not burden the next run.
  const working = begin();
  // `setImmediate` lets the network traffic of this process go on between two looks; a bare loop
  // would block it and never end.
  while (sheets.length === before) await new Promise((resolve) => setImmediate(resolve));
  const took = performance.now() - start;
  await working;
  return took;
}

export const kitchenBon: Figure = {
  name: 'From the news of a kiosk order to its bon at the kitchen printer',
  runs: 50,
  prepare: async () => {
    dataDir = mkdtempSync(join(tmpdir(), 'register-'));
    service = await startDemoService();
    const { devicePorts, deviceNetwork, shop, url } = service;
    host = createHostFunctions(dataDir, hostEvents, { service: url, devicePorts, deviceNetwork });
    playHost(host.functions);
    setServiceAddress(url);
    shop.sessions.t1 = 'sandra';
    await credentials.set('auth_token', 't1');
    await setAutoPrintChannelEnabled('kiosk', true);
    printer = shop.printers.find(({ id }) => id === 'printer-kueche') as unknown as PrinterConfig;
    // The register knows the kitchen printer alone here, so the bar has no share in the time.
    usePrinterStore.setState({ printers: [printer] });
    const order = kioskOrder();
    // Built once in advance: the peer measures the sending alone, while a run also includes making
    // its bon.
    bon = await buildKitchenBon(printer, order, { businessName: 'Sonnegg', lines: order.items });
  },
  run: () => {
    // The order is made before the clock starts, which begins with the news of it.
    const order = kioskOrder();
    return untilPrinted(() => receiveNewOrder(order));
  },
  peer: { name: 'the same bytes sent bare', run: () => untilPrinted(() => sendPayload(printer, bon)) },
};

/** None waits longer for a bon. */
const MOST_MS = 60000;
/** Orders that wait for the kitchen's printer. */
const unfinished: string[] = [];

export const barBonBesideDeadKitchen: Figure = {
  name: "From the news of a kiosk order to its bon at the bar while the kitchen's printer is dead",
  runs: 10,
  prepare: async () => {
    // From here on the register knows all the shop's printers, so the bar can get its bon too.
    usePrinterStore.setState({ printers: service.shop.printers as unknown as PrinterConfig[] });
    await service.kitchenPrinter.setTrouble('silent', true);
  },
  // Answers no number, so the time is that of the whole call, including the making of the order.
  run: async () => {
    const { sheets } = service.barPrinter;
    const before = sheets.length;
    const start = performance.now();
    const order = orderArrives(service.shop, { source: 'KIOSK' }, { tagessuppe: 1, espresso: 1 });
    // The kitchen's part stays open while its printer is silent; the id is kept so that `finish`
    // can wait for it.
    unfinished.push(order.id);
    // Not awaited, because the silent kitchen printer could hold it up long after the bar has its
    // bon.
    receiveNewOrder(order);
    // Gives up after 60,000 ms, so a bon that does not come shows as a very slow run instead of
    // stopping the whole bench.
    while (sheets.length === before && performance.now() - start < MOST_MS)
      await new Promise((resolve) => setImmediate(resolve));
  },
  limit: { name: 'a second', milliseconds: 1000 },
  finish: async () => {
    // Unplugged instead of silent, so that the open prints come to an end. They are awaited before
    // the service and the host they use are closed.
    await service.kitchenPrinter.setTrouble('unplugged', true);
    await Promise.all(unfinished.map(waitForAutoPrint));
    await service.close();
    await host.close();
    rmSync(dataDir, { recursive: true });
  },
};
