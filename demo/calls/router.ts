// The shop's router: whoever connects to its call monitor hears of each call on the line.
import { type AddressInfo, createServer, type Socket } from 'node:net';

/** Its address never changes, since it is typed into registers. */
export const ROUTER_ADDRESS = '127.0.0.31';
const PORT = 1012;
const HERE = '127.0.0.1';
const OWN_NUMBER = '0525550100';

type World = { now: () => number };

export async function connectRouter({ now }: World) {
  const listeners = new Set<Socket>();
  let lastId = -1;
  /** How many bytes it sends at once; a network may cut its lines anywhere. */
  let pieces = Number.POSITIVE_INFINITY;
  /** It has lost power: nothing more comes, and no connection is closed. */
  let isGone = false;

  const server = createServer((socket) => {
    listeners.add(socket);
    socket.on('error', () => {}).on('close', () => listeners.delete(socket));
    socket.setNoDelay().resume();
    if (isGone) socket.pause();
  });
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(0, HERE, resolve));

  function tell(...fields: (string | number)[]): void {
    if (isGone) return;
    const time = new Date(now());
    const two = (value: number) => String(value).padStart(2, '0');
    const day = [time.getDate(), time.getMonth() + 1, time.getFullYear() % 100].map(two).join('.');
    const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(':');
    const line = `${[`${day} ${clock}`, ...fields].join(';')};\r\n`;
    for (let at = 0; at < line.length; at += pieces)
      for (const socket of listeners) socket.write(line.slice(at, at + pieces));
  }
  const nextId = () => {
    lastId += 1;
    return lastId;
  };

  return {
    /** Somebody calls the shop; without a number, it is withheld. The answer is the call's id. */
    ring: (phone: string): number => {
      const id = nextId();
      tell('RING', id, phone, OWN_NUMBER, 'SIP0');
      return id;
    },
    /** The router says it once more. */
    repeat: (id: number, phone: string): void => tell('RING', id, phone, OWN_NUMBER, 'SIP0'),
    /** The shop calls somebody. */
    dial: (phone: string): number => {
      const id = nextId();
      tell('CALL', id, 10, OWN_NUMBER, phone, 'SIP0');
      return id;
    },
    answer: (id: number, phone: string): void => tell('CONNECT', id, 10, phone),
    hangUp: (id: number): void => tell('DISCONNECT', id, 0),
    cutLines: (bytes: number): void => {
      pieces = bytes;
    },
    losePower: (gone: boolean): void => {
      isGone = gone;
    },
    /** It restarts: all connections end in order. */
    restart: (): void => {
      for (const socket of listeners) socket.end();
    },
    address: ROUTER_ADDRESS,
    listeners: (): number => listeners.size,
    devicePorts: { [`${ROUTER_ADDRESS}:${PORT}`]: `${HERE}:${(server.address() as AddressInfo).port}` },
    close: (): void => {
      server.close();
      for (const socket of listeners) socket.destroy();
    },
  };
}
