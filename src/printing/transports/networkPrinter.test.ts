/*
 * Prints over the network against a simulated printer and small TCP servers on this machine.
 * `printNetwork` is tested for the order of its ways and for when it must stop trying,
 * `printTcpRaw` for sharing, waiting and timing out. Time limits run on a clock that `beforeEach`
 * replaces and some tests replace again, while plain `setTimeout` calls keep real time. Counting
 * sheets shows both lost and doubled jobs.
 */
import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { type AddressInfo, connect, createServer, type Server, type Socket } from 'node:net';
import { afterEach, beforeEach, expect } from 'vitest';
import type { Trouble } from '../../../demo/printer/device.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { test } from '../../../fixtures/shop.ts';
import type { DeviceRequest } from '../../../host/deviceRequest.ts';
import { setClock } from '../../platform/clock.ts';
import { host, useHostFunctions } from '../../platform/host.ts';
import { openCashDrawer } from '../cashDrawer.ts';
import { ESCPOSBuilder } from '../escposBuilder.ts';
import { usePrinterStore } from '../printerStore.ts';
import { answersOnNetwork, printNetwork, printTcpRaw } from './networkPrinter.ts';

const job = new ESCPOSBuilder().init().line('Bon').cut().toBuffer();
/** More than the system takes from a register before the printer reads. */
const longJob = new Uint8Array(32_000_000);

const servers: Server[] = [];
/**
 * Port 0 lets the system pick a free one, so tests do not compete for ports.
 */
async function listen(server: Server): Promise<number> {
  servers.push(server);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return (server.address() as AddressInfo).port;
}
/**
 * Without a listener, an `error` event on a socket would be thrown and break the run, and some
 * tests cut connections on purpose.
 */
const deviceWith = async (connected: (socket: Socket) => void) =>
  `127.0.0.1:${await listen(createServer((socket) => connected(socket.on('error', () => {}))))}`;

beforeEach(() => setClock(quickClock(50)));
afterEach(() => {
  setClock();
  // `splice(0)` empties the list as it hands the servers over, so none is closed a second time
  // after the next test.
  for (const server of servers.splice(0)) server.close();
});

test('the first way that works prints, and no other', async ({ service: { printer, devicePorts } }) => {
  const printed = () => printer.sheets.map(({ lines }) => lines);
  await printNetwork(printer.address, job);
  expect(printed()).toEqual([['Bon']]);

  // Something else answers where ePOS-Print is asked for.
  const webPage = createHttpServer((_request, response) => response.end('<html>success</html>'));
  // HTTPS leads to a port where no printer answers, and HTTP to a page with status 200. The page
  // contains the word success but not the attribute `success="true"`, so it counts as a failure
  // and the job goes on to TCP.
  Object.assign(devicePorts, {
    '127.0.0.11:443': '127.0.0.1:1',
    '127.0.0.11:80': `127.0.0.1:${await listen(webPage)}`,
  });
  await printNetwork(printer.address, job);
  expect(printed()).toEqual([['Bon'], ['Bon']]);
});

test.for<[Trouble, string]>([
  ['paperOut', 'Der Drucker hat kein Papier. Bitte Papier einlegen und noch einmal versuchen.'],
  ['coverOpen', 'Der Deckel des Druckers ist offen. Bitte schliessen und noch einmal versuchen.'],
])('%s: the printer says so, and what failed never comes out later', async ([trouble, says], { service }) => {
  const { printer } = service;
  await printer.setTrouble(trouble, true);
  // The printer's own complaint ends the attempts. Sent on as raw bytes, the job could come out
  // once the trouble is over, and the count below would be 2.
  await expect(printNetwork(printer.address, job)).rejects.toThrow(says);
  usePrinterStore.setState({ printers: [{ id: 'p', type: 'network', name: 'TM', address: printer.address }] });
  await expect(openCashDrawer()).rejects.toThrow(says);
  await printer.setTrouble(trouble, false);
  await printNetwork(printer.address, job);
  expect([printer.sheets.length, printer.drawerPulses]).toEqual([1, 0]);
});

test('a printer that is off says so', async ({ service: { printer } }) => {
  await printer.setTrouble('unplugged', true);
  await expect(printNetwork(printer.address, job)).rejects.toThrow(
    /^Drucken fehlgeschlagen\.\nePOS HTTPS: ECONNREFUSED\nePOS HTTP: ECONNREFUSED\nTCP: Netzwerkdrucker nicht erreichbar: ECONNREFUSED\n\nTipp: .*https:\/\/127\.0\.0\.11 →/,
  );
  expect(await answersOnNetwork(printer.address)).toBe(false);
  await printer.setTrouble('unplugged', false);
  expect(await answersOnNetwork(printer.address)).toBe(true);
  // Neither the failed job nor the two probes left anything on paper.
  expect(printer.sheets).toHaveLength(0);
});

test('a printer that was switched off with the whole job in it gets it in no other way, and keeps no other job waiting', async ({
  service: { printer },
}) => {
  await printer.setTrouble('slow', true);
  // The expectation is attached at once, so the rejection is handled whenever it comes. The same
  // goes for the next job.
  const printing = expect(printNetwork(printer.address, job)).rejects.toThrow('kann trotzdem gedruckt sein');
  // Waits for its turn behind the first. When that one ends as silent, this one fails without
  // being sent.
  const next = expect(printNetwork(printer.address, job)).rejects.toThrow('Netzwerkdrucker nicht erreichbar');
  // Gives the printer time to take in the whole job before it is switched off.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await printer.setTrouble('unplugged', true);
  await printer.setTrouble('slow', false);
  await printer.setTrouble('unplugged', false);
  await Promise.all([printing, next]);
  // The turn of the silent job is gone by now, so a new job is tried afresh. Its sheet is the only
  // one.
  await printNetwork(printer.address, job);
  expect(printer.sheets).toHaveLength(1);
});

test('a job that the printer may have got before the host was lost goes no other way', async ({
  service: { printer },
}) => {
  const { deviceRequest, ...others } = host();
  let isLost = false;
  const losing = async (request: DeviceRequest) => {
    // The request goes through first, so the printer does have the job when the connection is
    // reported lost. Only the first call fails: a second attempt would get through and show as
    // another sheet.
    const answer = await deviceRequest(request);
    if (isLost) return answer;
    isLost = true;
    throw Object.assign(new Error('host connection lost'), { name: 'HostLost', isSent: true });
  };
  useHostFunctions({ ...others, deviceRequest: losing });
  await expect(printNetwork(printer.address, job)).rejects.toThrow('kann trotzdem gedruckt sein');
  expect(printer.sheets).toHaveLength(1);
});

test('a printer that takes one raw connection gets all jobs on it, one after the other', async ({
  service: { printer },
}) => {
  setClock(quickClock(3));
  const written: string[] = [];
  const print = (text: string) =>
    printTcpRaw(printer.address, new ESCPOSBuilder().line(text).cut().toBuffer(), () => written.push(text));
  // The second job finds the connection of the first in the map and writes on it after the first.
  const jobs = [print('Eins'), print('Zwei')];
  await expect.poll(() => written.length, { timeout: 5000 }).toBe(2);
  // Asked while the connection is open, so that connection answers and no second one is made.
  const answers = [await answersOnNetwork(printer.address)];
  await Promise.all(jobs);
  // The last job has closed the connection, and a question needs one of its own.
  const question = answersOnNetwork(printer.address);
  // Starts while the question has its connection, and has to wait for that to close before it
  // opens its own.
  await print('Drei');
  answers.push(await question);
  expect([answers, written]).toEqual([
    [true, true],
    ['Eins', 'Zwei', 'Drei'],
  ]);
  expect(printer.sheets.flatMap(({ lines }) => lines)).toEqual(written);
});

test('a job waits while another register prints, also where the printer refuses its connection', async ({
  service: { printer, devicePorts },
}) => {
  setClock(quickClock(5));
  // The port where the simulated printer really listens, so that a plain socket can occupy it like
  // another register.
  const [, port] = devicePorts[printer.address]?.split(':') ?? [];
  const other = connect(Number(port), '127.0.0.1').on('error', () => {});
  // The other register must be in first, or the job would not have to wait.
  await once(other, 'connect');
  setTimeout(() => other.end(), 500);
  await printTcpRaw(printer.address, job);
  await printer.setTrouble('unplugged', true);
  setTimeout(() => void printer.setTrouble('unplugged', false), 500);
  // Refused at first, the job calls again every 250 ms of the clock, for up to 5000, and gets
  // through once the printer is back.
  await printTcpRaw(printer.address, job);
  expect(printer.sheets).toHaveLength(2);
});

test('a printer known by the port of another protocol gets its bytes where it takes them', async ({
  service: { printer },
}) => {
  // 631 is one of the ports with a protocol of its own, so the bytes go to 9100 instead.
  await printTcpRaw('127.0.0.11:631', job);
  await expect.poll(() => printer.sheets.length).toBe(1);
});

test('a job that waits behind a printer gone silent still has its turn', async ({ service: _ }) => {
  let connections = 0;
  // The first connection never reads, the second takes everything.
  const address = await deviceWith((socket) => (++connections === 1 ? socket.pause() : socket.resume()));
  const hanging = expect(printTcpRaw(address, longJob)).rejects.toThrow('Timeout');
  // Joins the connection of the hanging job. When that job times out the connection is over, and
  // this one opens a second instead of failing too.
  await printTcpRaw(address, job);
  await hanging;
  expect(connections).toBe(2);
});

test('plain bytes: a job counts as printed once the printer has all of it', async ({ service: _ }) => {
  // A printer that hangs up after the first data has closed without an error, which counts as
  // printed.
  const closesAfterwards = await deviceWith((socket) => socket.on('data', () => socket.end()));
  const staysOpen = await deviceWith((socket) => socket.resume());
  await printTcpRaw(closesAfterwards, job);
  await printTcpRaw(staysOpen, job);

  // Both failures need the long job: a short one would fit into the system's buffers and count as
  // written before the printer reads or leaves.
  const goesAway = await deviceWith((socket) => setTimeout(() => socket.destroy(), 20));
  const hangs = await deviceWith((socket) => socket.pause());
  await expect(printTcpRaw(goesAway, longJob)).rejects.toThrow('Netzwerkdrucker nicht erreichbar: ');
  await expect(printTcpRaw(hangs, longJob)).rejects.toThrow('Netzwerkdrucker TCP Timeout (15s)');
});
