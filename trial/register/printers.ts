import { readEscpos } from '../../demo/printer/escpos.ts';
import { Paper, type Sheet } from '../../demo/printer/paper.ts';
import type { DeviceAnswer, DeviceRequest } from '../../host/deviceRequest.ts';
import type { HostEvents } from '../../host/wire.ts';
import { type Host, hostLost } from './host.ts';
import type { Life } from './life.ts';
import type { World } from './world.ts';

export type Trouble = 'off' | 'busy' | 'slow' | 'silent' | 'paperOut';

const answerOf = (code: string): DeviceAnswer => ({
  status: 200,
  headers: {},
  body: Buffer.from(`<response success="${!code}" code="${code}"/>`),
});

/** A raw connection ends with the host that held it. */
interface Connection {
  printer: Printer;
  host: Host;
  hostReturns: number;
}

/** A printer outlives the register. It prints what it has taken, if need be once it has paper again. */
export class Printer {
  readonly sheets: Sheet[] = [];
  drawerPulses = 0;
  trouble: Trouble | undefined;
  /** It admits one. */
  connection: Connection | undefined;
  private readonly hasEpos: boolean;
  private readonly paper = new Paper();
  private waiting: Uint8Array[] = [];

  constructor(hasEpos: boolean) {
    this.hasEpos = hasEpos;
  }

  setTrouble(trouble?: Trouble): void {
    this.trouble = trouble;
    if (trouble !== 'paperOut') for (const job of this.waiting.splice(0)) this.print(job);
  }

  /** The dishes on the sheet that came out last. */
  get dishes(): string {
    const lines = this.sheets.at(-1)?.lines ?? [];
    return lines.filter((line) => /^\s*\d+x |Kopie/.test(line)).join(', ');
  }

  print(job: Uint8Array): void {
    if (this.trouble === 'paperOut') {
      this.waiting.push(job);
      return;
    }
    for (const command of readEscpos(job)) {
      if (command.does === 'openDrawer') this.drawerPulses++;
      const sheet = this.paper.print(command);
      if (sheet) this.sheets.push(sheet);
    }
  }

  get isSilent(): boolean {
    return this.hasEpos && this.trouble === 'silent';
  }

  /** ePOS-Print. */
  answer({ body = '' }: DeviceRequest): DeviceAnswer {
    if (!this.hasEpos || this.trouble === 'off') return { failed: 'ECONNREFUSED' };
    if (this.trouble === 'busy') return answerOf('DeviceNotFound');
    if (this.trouble === 'paperOut') return answerOf('EPTR_REC_EMPTY');
    const [, job = ''] = /<command>([0-9a-f]*)<\/command>/.exec(String(body)) ?? [];
    this.print(Buffer.from(job, 'hex'));
    return answerOf('');
  }
}

/** The shop's printers by address. The one at the till never fails; the bar's takes plain bytes only. */
export const createPrinters = () => ({ till: new Printer(true), kitchen: new Printer(true), bar: new Printer(false) });
export type Printers = ReturnType<typeof createPrinters>;

type Call = <Value>(answer: () => Value) => Promise<Value>;

interface Surroundings {
  world: World;
  life: Life;
  host: Host;
  events: HostEvents;
  call: Call;
}

/** What the host does with printers, for one life of the register. */
export function printerFunctions(printers: Printers, { world, life, host, events, call }: Surroundings) {
  const connections: Connection[] = [];
  const at = (name: string) => printers[name as keyof Printers];
  const isOpen = (connection?: Connection): connection is Connection =>
    !!connection && connection.printer.connection === connection && connection.hostReturns === connection.host.returns;
  /** A slow printer takes its time, but less than any register waits. */
  const waitFor = async ({ trouble }: Printer) => {
    if (trouble === 'slow') await new Promise<void>((resolve) => void life.after(world.between(500, 9000), resolve));
  };
  life.onEnd(() => {
    for (const { printer } of connections) printer.connection = undefined;
  });

  return {
    deviceRequest: async (request: DeviceRequest): Promise<DeviceAnswer> => {
      const printer = at(new URL(request.url).hostname);
      if (printer.isSilent) {
        const returns = await call(() => {
          // It has the job, and may have printed it.
          if (world.chance(0.5)) printer.answer(request);
          world.note(`${new URL(request.url).hostname} says nothing ${printer.dishes}`);
          return host.returns;
        });
        await new Promise<void>((resolve) => void life.after(request.timeoutMs, resolve));
        if (host.isAway || host.returns !== returns) throw hostLost(true);
        return { failed: 'ETIMEDOUT', isSent: true };
      }
      await waitFor(printer);
      return call(() => {
        const answer = printer.answer(request);
        const said = 'failed' in answer ? answer.failed : Buffer.from(answer.body);
        world.note(`${new URL(request.url).hostname}: ${said} ${printer.dishes}`);
        return answer;
      });
    },
    tcpConnect: (address: string) =>
      call(() => {
        const printer = at(address);
        if (printer.trouble === 'off' || printer.trouble === 'busy' || isOpen(printer.connection))
          return { failed: 'ECONNREFUSED' };
        printer.connection = { printer, host, hostReturns: host.returns };
        return { id: connections.push(printer.connection) - 1 };
      }),
    tcpWrite: async (id: number, bytes: Uint8Array) => {
      const connection = connections[id];
      if (connection) await waitFor(connection.printer);
      return call(() => {
        if (!isOpen(connection)) return { failed: 'ECONNRESET' };
        const name = Object.entries(printers).find(([, each]) => each === connection.printer)?.[0];
        connection.printer.print(bytes);
        world.note(`${name} prints ${connection.printer.dishes}`);
        return null;
      });
    },
    tcpClose: (id: number) =>
      call(() => {
        const connection = connections[id];
        if (isOpen(connection)) connection.printer.connection = undefined;
        life.after(1, () => events.tcpClosed(id));
      }),
  };
}
