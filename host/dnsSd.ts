import type { EventEmitter } from 'node:events';
import { isIPv4 } from 'node:net';
import { Bonjour, type Service } from 'bonjour-service';

/** What a device on the network says that it offers. */
export interface AnnouncedService {
  name: string;
  /** An IPv4 address: a name such as "printer.local" is not found everywhere. Absent when the device tells none. */
  host?: string;
  port?: number;
  /** What it says about itself, such as "usb_MDL". */
  txt: Record<string, string>;
}

/** A device may miss a question, as others do that speak over each other. */
const ASK_AGAIN_MS = 1000;

function announced({ name, port, addresses = [], referer, txt = {} }: Service): AnnouncedService {
  // Of several addresses, the one that the answer came from is surely reached.
  const known = addresses.filter(isIPv4);
  const host = known.find((address) => address === referer?.address) ?? known[0] ?? referer?.address;
  return {
    name,
    port,
    txt: Object.fromEntries(Object.entries(txt as Record<string, unknown>).map(([key, value]) => [key, String(value)])),
    ...(host && isIPv4(host) && { host }),
  };
}

/**
 * Listens for devices that offer one of these services over TCP, such as "ipp", and answers all that spoke up until the
 * time was over, in that order. `network` is the register's address in the only network to ask.
 */
export function browseServices(types: string[], durationMs: number, network?: string): Promise<AnnouncedService[]> {
  return new Promise((resolve) => {
    const found: AnnouncedService[] = [];
    const only: object = network ? { interface: network, bind: '0.0.0.0' } : {};
    const bonjour = new Bonjour(only);
    // Nobody listens for these errors, such as a port that is taken, and they would end the host.
    (bonjour as unknown as { server: { mdns: EventEmitter } }).server.mdns.on('error', () => end());
    const browsers = types.map((type) =>
      bonjour.find({ type, protocol: 'tcp' }, (service) => void found.push(announced(service))),
    );
    const asking = setInterval(() => {
      for (const browser of browsers) browser.update();
    }, ASK_AGAIN_MS);
    const ending = setTimeout(end, durationMs);
    function end() {
      clearInterval(asking);
      clearTimeout(ending);
      bonjour.destroy();
      resolve(found);
    }
  });
}
