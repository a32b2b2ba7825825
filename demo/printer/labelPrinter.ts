/*
 * Listens on a local TCP port and turns the ZPL that arrives into label fields with places and
 * texts. The sockets feed readLabels, and what it finds gathers in labels, oldest first. The port
 * stays 0 until switchOn has picked one, so devicePorts tells something useful only after that.
 */
import { createServer, type Socket } from 'node:net';
import { lastingPort } from '../lastingPort.ts';

export interface PrintedLabel {
  /** Texts, and barcodes with their digits. */
  fields: { left: number; top: number; height: number; text: string; code?: 'ean13' | 'ean8' }[];
}

const ADDRESS = '127.0.0.1';

/** Which barcode a field is, and how many digits of it count: the printer works out the last one. */
const CODES = { BE: ['ean13', 12], B8: ['ean8', 7] } as const;

const withLastDigit = (digits: string): string => {
  // Counts from the right with weights 3, 1, 3 and so on. For 1234567 the sum is 60, and the outer
  // remainder turns 10 - 0 into 0, which gives 12345670.
  const sum = [...digits].reverse().reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 1 : 3), 0);
  return digits + ((10 - (sum % 10)) % 10);
};

/** Reads labels in ZPL. What it does not know, it leaves out. */
export function readLabels(job: string): PrintedLabel[] {
  return [...job.matchAll(/\^XA([\s\S]*?)\^XZ/g)].map(([, label = '']) => ({
    fields: label.split('^FO').flatMap((field) => {
      const [, left, top] = /^(\d+),(\d+)/.exec(field) ?? [];
      const [, text = ''] = /\^FD([^^~]*)\^FS/.exec(field) ?? [];
      // Both are still strings here, so a field at the left edge with "0" stays. The piece before
      // the first ^FO has no place and drops out.
      if (!left || !text) return [];
      const place = { left: Number(left), top: Number(top) };
      const [, kind, barHeight] = /\^(BE|B8)N,(\d+)/.exec(field) ?? [];
      if (!kind) return { ...place, height: Number(/\^A0N,(\d+)/.exec(field)?.[1] ?? 20), text };
      const [code, length] = CODES[kind as keyof typeof CODES];
      return {
        ...place,
        height: Number(barHeight),
        text: withLastDigit(text.slice(0, length).padStart(length, '0')),
        code,
      };
    }),
  }));
}

/** A printer for price labels. It takes plain bytes and nothing else. */
export class LabelPrinter {
  readonly address: string;
  readonly labels: PrintedLabel[] = [];
  isOn = false;

  private port = 0;
  private readonly sockets = new Set<Socket>();
  private readonly server = createServer((socket) => {
    this.sockets.add(socket);
    let waiting = '';
    socket.setEncoding('utf8').on('data', (part) => {
      waiting += part;
      this.labels.push(...readLabels(waiting));
      // Cuts off finished labels so that the next part does not add them again. Without ^XZ the
      // index is -1, the slice starts at 0 and a half label waits for its rest.
      waiting = waiting.slice(waiting.lastIndexOf('^XZ') + 1);
    });
    socket.on('error', () => {}).on('close', () => this.sockets.delete(socket));
  });

  constructor(address: string) {
    this.address = address;
  }

  get devicePorts(): Record<string, string> {
    return { [this.address]: `${ADDRESS}:${this.port}` };
  }

  async switchOn(): Promise<void> {
    // The port is picked once and survives switching off and on.
    this.port ||= await lastingPort();
    await new Promise<void>((resolve, reject) => {
      this.server.once('error', reject).listen(this.port, ADDRESS, () => resolve());
    });
    this.isOn = true;
  }

  switchOff(): void {
    this.isOn = false;
    this.server.close();
    // Closing the server only stops new connections, so the open ones are cut here.
    for (const socket of this.sockets) socket.resetAndDestroy();
  }
}
