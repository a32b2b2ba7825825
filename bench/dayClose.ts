/*
 * Times the closing of a day in this process, from the call of `doZClose` until the register turns
 * to the printer, beside the two bare requests to the service. `prepare` builds things up in the
 * order in which they need each other: the service, the host that gets its address and ports, then
 * the session and the printer. The wrapped `deviceRequest` writes `firstByteAt`, and
 * `closeOnPaper` reads it once the closing is through.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openDay } from '../demo/day/registerDay.ts';
import { startDemoService } from '../demo/service.ts';
import { createHostFunctions } from '../host/functions.ts';
import { credentials } from '../src/platform/credentials.ts';
import { hostEvents, useHostFunctions as playHost } from '../src/platform/host.ts';
import { pressAlertButton, useNoticeStore } from '../src/platform/notices.ts';
import { setServiceAddress } from '../src/platform/serviceAddress.ts';
import { usePrinterStore } from '../src/printing/printerStore.ts';
import { createDayCloseVisit } from '../src/shifts/dayClose/visit/dayCloseVisit.ts';
import { doZClose } from '../src/shifts/dayClose/zClose/doZClose.ts';
import type { Figure } from './figure.ts';

let service: Awaited<ReturnType<typeof startDemoService>>;
let host: ReturnType<typeof createHostFunctions>;
let dataDir: string;
let firstByteAt = 0;

/** From the last confirmation to the first byte at the printer. */
async function closeOnPaper(): Promise<number> {
  // Each run closes the day, so each needs a newly opened one; this happens before the clock
  // starts.
  openDay(service.shop, 20000);
  const { visit } = createDayCloseVisit();
  const start = performance.now();
  // The whole closing is awaited although the figure ends at the printer, so that no work of this
  // run reaches into the next.
  await doZClose(visit, true, 'not_counted');
  return firstByteAt - start;
}

async function sendBare(): Promise<number> {
  openDay(service.shop, 20000);
  const start = performance.now();
  const headers = { 'Content-Type': 'application/json', Authorization: 'Bearer t1' };
  // Matches the 'not_counted' of the register's own closing: no amount, and cash marked as not
  // counted.
  const body = JSON.stringify({ actualCashCents: null, cashCounted: false, forceCloseWithOpenTickets: true });
  // Each answer is read to its end before the next step, so the peer pays for two full round trips
  // in a row.
  await (await fetch(`${service.url}/pos/shift/current`, { headers })).json();
  await (await fetch(`${service.url}/pos/shift/close`, { method: 'POST', headers, body })).json();
  return performance.now() - start;
}

export const dayClose: Figure = {
  name: 'Closing the day, from the last confirmation to the first byte at the printer',
  runs: 30,
  prepare: async () => {
    dataDir = mkdtempSync(join(tmpdir(), 'register-'));
    service = await startDemoService();
    const { devicePorts, deviceNetwork } = service;
    host = createHostFunctions(dataDir, hostEvents, { service: service.url, devicePorts, deviceNetwork });
    playHost({
      ...host.functions,
      // Comes after the spread and so replaces this one function, while the host's others stay as
      // they are.
      deviceRequest: (request) => {
        // Stamped before the request is handed on, so the time that the host and the printer take
        // is left out.
        firstByteAt = performance.now();
        return host.functions.deviceRequest(request);
      },
    });
    setServiceAddress(service.url);
    // Both sides need the token: the service ties it to a member of staff, and the register keeps
    // it as its credential.
    service.shop.sessions.t1 = 'sandra';
    await credentials.set('auth_token', 't1');
    const printer = { id: 'p', type: 'network' as const, name: 'Theke', address: service.printer.address };
    usePrinterStore.setState({ printers: [printer], selectedPrinter: printer });
    // Staff read how it went, and press "OK".
    useNoticeStore.subscribe(({ alerts: [alert] }) => alert && pressAlertButton(alert.id, alert.buttons[0]));
  },
  run: closeOnPaper,
  peer: { name: 'the same two requests sent bare', run: sendBare },
  finish: async () => {
    await service.close();
    await host.close();
    // The folder goes last, because the host was given it for its data and has to be closed
    // before.
    rmSync(dataDir, { recursive: true });
  },
};
