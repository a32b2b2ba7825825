import { createServer as createHttpServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import { createServer as createTcpServer, type Server, type Socket } from 'node:net';
import { selfSignedCertificate } from '../certificate.ts';
import { lastingPort } from '../lastingPort.ts';
import { readEscpos } from './escpos.ts';
import { Paper, type Sheet } from './paper.ts';

export type Trouble = 'paperOut' | 'coverOpen' | 'slow' | 'silent' | 'unplugged';

/** What the printer says when it cannot print, by its trouble. */
const CODES = new Map<Trouble, string>([
  ['paperOut', 'EPTR_REC_EMPTY'],
  ['coverOpen', 'EPTR_COVER_OPEN'],
]);

const ADDRESS = '127.0.0.1';
const SLOW_MS = 5000;
/** So long without a byte, a printer prints what it has. */
const QUIET_MS = 20;

const eposAnswer = (success: boolean, code: string) => `<?xml version="1.0" encoding="utf-8"?>
<soapenv:Envelope xmlns:soapenv="http://schemas.xmlsoap.org/soap/envelope/"><soapenv:Body>
<response success="${success}" code="${code}" status="251658262" battery="0" xmlns="http://www.epson-pos.com/schemas/2011/03/epos-print"/>
</soapenv:Body></soapenv:Envelope>`;

/** A receipt printer with a cash drawer at it. It takes ePOS-Print over HTTPS and HTTP, and plain bytes over TCP. */
export class PrinterDevice {
  /** Where the register looks for it. */
  readonly address: string;
  readonly model: string;
  readonly sheets: Sheet[] = [];
  drawerOpen = false;
  /** How often the drawer was told to open. */
  drawerPulses = 0;
  readonly troubles = new Set<Trouble>();
  /** Without it, plain bytes are the only way. */
  hasEpos = true;

  private readonly paper = new Paper();
  /** The one raw connection that it admits at a time. */
  private rawSocket: Socket | undefined;
  /** What came raw while it could not print. */
  private waiting: Uint8Array[] = [];
  /** A job in a printer does not outlive its power. */
  private powerCuts = 0;
  private readonly sockets = new Set<Socket>();
  private readonly sleep: (ms: number) => Promise<unknown>;
  private readonly servers = {
    https: createHttpsServer(selfSignedCertificate('Bondrucker'), (...exchange) => this.answer(...exchange)),
    http: createHttpServer((...exchange) => this.answer(...exchange)),
    tcp: createTcpServer((socket) => this.takeBytes(socket)),
  };
  private readonly ports = { https: 0, http: 0, tcp: 0 };

  constructor(address: string, model: string, sleep: (ms: number) => Promise<unknown>) {
    this.address = address;
    this.model = model;
    this.sleep = sleep;
    for (const server of Object.values<Server>(this.servers))
      server.on('connection', (socket: Socket) => {
        this.sockets.add(socket);
        socket.on('close', () => this.sockets.delete(socket)).on('error', () => {});
      });
  }

  /** Where its ports really are. */
  get devicePorts(): Record<string, string> {
    const [host] = this.address.split(':');
    const { https, http, tcp } = this.ports;
    return {
      [`${host}:443`]: `${ADDRESS}:${https}`,
      [`${host}:80`]: `${ADDRESS}:${http}`,
      [this.address]: `${ADDRESS}:${tcp}`,
    };
  }

  async plugIn(): Promise<void> {
    for (const name of ['https', 'http', 'tcp'] as const) {
      const server: Server = this.servers[name];
      this.ports[name] ||= await lastingPort();
      await new Promise<void>((resolve, reject) => {
        server.once('error', reject).listen(this.ports[name], ADDRESS, () => resolve());
      });
    }
  }

  /** Ends every connection, also in the middle of a job. */
  unplug(): void {
    this.powerCuts++;
    this.waiting = [];
    for (const server of Object.values<Server>(this.servers)) server.close();
    for (const socket of this.sockets) socket.resetAndDestroy();
  }

  async setTrouble(trouble: Trouble, on: boolean): Promise<void> {
    if (this.troubles.has(trouble) === on) return;
    if (on) this.troubles.add(trouble);
    else this.troubles.delete(trouble);
    if (trouble === 'unplugged') await (on ? this.unplug() : this.plugIn());
    if (!on && !this.stopsPrinting) for (const job of this.waiting.splice(0)) this.print(job);
  }

  /** Why it cannot print. */
  private get stopsPrinting(): string | undefined {
    return [...this.troubles].map((trouble) => CODES.get(trouble)).find(Boolean);
  }

  /** False when the power went meanwhile, or the printer hangs: it takes every call, and says nothing. */
  private async getReady(): Promise<boolean> {
    const { powerCuts } = this;
    if (this.troubles.has('silent')) return false;
    if (this.troubles.has('slow')) await this.sleep(SLOW_MS);
    return powerCuts === this.powerCuts && !this.troubles.has('unplugged');
  }

  /** A job that came over a cable or by radio. */
  async take(job: Uint8Array): Promise<void> {
    if (await this.getReady()) this.print(job);
  }

  private print(job: Uint8Array): void {
    if (this.stopsPrinting) {
      this.waiting.push(job);
      return;
    }
    for (const command of readEscpos(job)) {
      if (command.does === 'openDrawer') {
        this.drawerOpen = true;
        this.drawerPulses++;
      }
      const sheet = this.paper.print(command);
      if (sheet) this.sheets.push(sheet);
    }
  }

  private async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const parts: Buffer[] = [];
    try {
      for await (const part of request) parts.push(part);
    } catch {
      return; // cut off: nothing prints
    }
    if (
      !this.hasEpos ||
      request.method !== 'POST' ||
      !request.url?.startsWith('/cgi-bin/epos/service.cgi?devid=local_printer')
    ) {
      response.writeHead(404, { 'content-type': 'text/html' }).end('<h1>Bondrucker</h1>');
      return;
    }
    if (!(await this.getReady())) return;
    const job = /<epos-print xmlns="[^"]+\/epos-print">\s*<command>([0-9a-f]*)<\/command>/.exec(
      String(Buffer.concat(parts)),
    );
    const code = job ? (this.stopsPrinting ?? '') : 'SchemaError';
    if (job && !code) this.print(Buffer.from(job[1] ?? '', 'hex'));
    response.setHeader('content-type', 'text/xml; charset=utf-8').end(eposAnswer(code === '', code));
  }

  private takeBytes(socket: Socket): void {
    if (this.rawSocket) {
      socket.resetAndDestroy();
      return;
    }
    this.rawSocket = socket;
    for (const event of ['end', 'close'])
      socket.on(event, () => {
        if (this.rawSocket === socket) this.rawSocket = undefined;
      });
    let parts: Buffer[] = [];
    let quiet: NodeJS.Timeout | undefined;
    const print = async () => {
      const job = Buffer.concat(parts);
      parts = [];
      await this.take(job);
    };
    socket.on('data', (part) => {
      parts.push(part);
      clearTimeout(quiet);
      quiet = setTimeout(print, QUIET_MS);
    });
  }
}
