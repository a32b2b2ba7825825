import type { Shop } from '../../demo/shop.ts';
import type { Line } from '../../demo/terminals/nexiTerminal.ts';
import type { HostEvents } from '../../host/wire.ts';
import { frame, makeFrameReader } from '../../src/terminals/nexi/opiFrame.ts';
import type { Host } from './host.ts';
import type { Life } from './life.ts';
import type { World } from './world.ts';

/** Where the register finds its card terminal. */
export const TERMINAL = 'terminal';
/** Printers count their connections from 0. */
const FIRST_ID = 1_000_000;

type TerminalOf = () => Shop['terminals']['nexi'] | undefined;
type Call = <Value>(answer: () => Value) => Promise<Value>;

interface Surroundings {
  world: World;
  life: Life;
  host: Host;
  events: HostEvents;
  call: Call;
}

/** What the host does with the card terminal, for one life of the register. The terminal goes on when that ends. */
export function terminalFunctions(terminalOf: TerminalOf, surroundings: Surroundings) {
  const { world, life, host, events, call } = surroundings;
  const writers: ((bytes: Uint8Array) => void)[] = [];

  const connect = () => {
    const id = FIRST_ID + writers.length;
    const { returns } = host;
    let isOpen = true;
    const close = (error?: string) => {
      if (!isOpen) return;
      isOpen = false;
      life.after(world.between(1, 50), () => events.tcpClosed(id, error));
    };
    const line: Line = {
      send: (message) => {
        world.note(`terminal: ${/<(\w+)/.exec(message.replace(/<\?.*?\?>/, ''))?.[1]}`);
        // A host that was away meanwhile has closed it.
        if (isOpen && !host.isAway && host.returns === returns)
          life.after(world.between(1, 50), () => isOpen && events.tcpData(id, frame(message)));
      },
      cut: () => close('ECONNRESET'),
    };
    const read = makeFrameReader(
      (message) => void terminalOf()?.receive(message, line),
      () => {},
    );
    writers.push((bytes) => world.after(world.between(1, 50), () => read(bytes)));
    return { id };
  };

  return {
    owns: (id: number) => id >= FIRST_ID,
    tcpConnect: () => call(connect),
    tcpWrite: (id: number, bytes: Uint8Array) =>
      call(() => {
        writers[id - FIRST_ID]?.(bytes);
        return null;
      }),
    tcpClose: async () => {},
  };
}
