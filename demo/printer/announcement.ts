import createMdns from 'multicast-dns';
import type { PrinterDevice } from './device.ts';

/** Only this device hears it. */
const LOOPBACK = { interface: '127.0.0.1', bind: '0.0.0.0' };
const TYPE = '_pdl-datastream._tcp.local';
const TTL = 120;

function recordsOf({ model, address }: PrinterDevice) {
  const [host = '', port] = address.split(':');
  const name = `epson-${host.replaceAll('.', '-')}`;
  const target = `${name}.local`;
  const service = `${name}.${TYPE}`;
  return {
    answers: [{ name: TYPE, type: 'PTR' as const, ttl: TTL, data: service }],
    additionals: [
      { name: service, type: 'SRV' as const, ttl: TTL, data: { port: Number(port), target, weight: 0, priority: 0 } },
      { name: service, type: 'TXT' as const, ttl: TTL, data: ['usb_MFG=EPSON', `usb_MDL=${model}`] },
      { name: target, type: 'A' as const, ttl: TTL, data: host },
    ],
  };
}

/** Answers whoever asks the network for printers, as printers do. The answer ends it. */
export function announcePrinters(printers: PrinterDevice[]): () => void {
  const mdns = createMdns(LOOPBACK);
  // Without a network that reaches many, the printers are found by their addresses.
  mdns.on('error', () => {});
  mdns.on('warning', () => {});
  mdns.on('query', ({ questions }) => {
    if (!questions.some(({ name }) => name === TYPE)) return;
    for (const printer of printers) if (!printer.troubles.has('unplugged')) mdns.respond(recordsOf(printer));
  });
  return () => mdns.destroy();
}
