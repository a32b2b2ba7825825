import { type AnnouncedService, browseServices } from '../platform/dnsSd.ts';
import type { FoundPrinter } from './printerStore.ts';
import { RAW_PORT } from './transports/networkPrinter.ts';
import { quickProbe } from './transports/printRaw.ts';

const BROWSE_MS = 4000;
/** Under these names receipt and office printers announce themselves. */
const PRINTER_SERVICES = ['epos-printer', 'printer', 'ipp', 'pdl-datastream'];
/** Their web page; nothing prints there. */
const WEB_PORT = 80;

const LAST_HOST = 254;
const HOSTS_AT_ONCE = 32;

const nameAt = (host: string): string => `Network printer (${host})`;

function announcedPrinter({ name, host, port, txt }: AnnouncedService): FoundPrinter | undefined {
  if (!host) return undefined;
  const address = `${host}:${port && port !== WEB_PORT ? port : RAW_PORT}`;
  const vendor = txt.usb_MFG || txt.ty || (/epson/i.test(name) ? 'Epson' : undefined);
  const model = txt.usb_MDL || txt.product || name;
  return {
    id: `mdns_${address}`,
    type: 'network',
    name: model || nameAt(host),
    address,
    ...(vendor && { vendor }),
    ...(model && { model }),
  };
}

/** Printers that announce themselves on the network. It takes the whole time and never fails. */
export async function discoverViaMdns(timeoutMs = BROWSE_MS): Promise<FoundPrinter[]> {
  const services = await browseServices(PRINTER_SERVICES, timeoutMs).catch(() => []);
  const found = new Map<string, FoundPrinter>();
  for (const service of services) {
    const printer = announcedPrinter(service);
    if (printer && !found.has(printer.address)) found.set(printer.address, printer);
  }
  return [...found.values()];
}

/** "192.168.1" for "192.168.1.93"; null for anything but an IPv4 address. */
export function deriveSubnet24FromIp(ip: string | null | undefined): string | null {
  const groups = /^(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3})$/.exec(ip ?? '')?.slice(1);
  return groups?.every((group) => Number(group) <= 255) ? groups.slice(0, 3).join('.') : null;
}

/** Asks every host of a network such as "192.168.1" whether it takes print jobs; the first to answer comes first. */
export async function sweepScan(
  prefix: string,
  port: number,
  onProgress?: (done: number, total: number) => void,
): Promise<FoundPrinter[]> {
  const found: FoundPrinter[] = [];
  let done = 0;
  const ask = async (host: string) => {
    const printer = { id: `sweep_${host}`, type: 'network' as const, name: host, address: `${host}:${port}` };
    const answers = await quickProbe(printer).catch(() => false);
    onProgress?.(++done, LAST_HOST);
    if (answers) found.push({ ...printer, name: nameAt(host) });
  };
  const hosts = Array.from({ length: LAST_HOST }, (_, at) => `${prefix}.${at + 1}`);
  for (let at = 0; at < hosts.length; at += HOSTS_AT_ONCE)
    await Promise.all(hosts.slice(at, at + HOSTS_AT_ONCE).map(ask));
  return found;
}
