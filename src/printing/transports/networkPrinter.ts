import { toHex } from '../../platform/bytes.ts';
import { now } from '../../platform/clock.ts';
import { deviceHttp } from '../../platform/deviceHttp.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { hadHostCall } from '../../platform/host.ts';
import { TcpError } from '../../platform/tcp.ts';
import { NO_ANSWER, PrinterTrouble } from '../printerTrouble.ts';
import { printFailureText } from '../printText.ts';
import { answersRaw, CONNECT_LIMIT_MS, jobLimitMs, sendRawBytes } from './rawConnection.ts';

/** Where printers take bytes as they are. */
export const RAW_PORT = 9100;
/** A printer may be known by these ports, but they speak protocols of their own: bytes sent there never reach the paper. */
const OTHER_PROTOCOLS = [515, 631];
/** After this time the printer itself gives up a job; it has to outlast the register's patience. */
const PRINTER_LIMIT_MS = 30000;

function networkAddress(address: string): { host: string; port: number } {
  const [host = '', port] = address.split(':');
  const known = Number(port) || RAW_PORT;
  return { host, port: OTHER_PROTOCOLS.includes(known) ? RAW_PORT : known };
}

const eposBody = (bytes: Uint8Array): string => `<?xml version="1.0" encoding="utf-8"?>
<s:Envelope xmlns:s="http://schemas.xmlsoap.org/soap/envelope/">
  <s:Body>
    <epos-print xmlns="http://www.epson-pos.com/schemas/2011/03/epos-print">
      <command>${toHex(bytes)}</command>
    </epos-print>
  </s:Body>
</s:Envelope>`;

/** Epson's ePOS-Print, always on the port of its scheme. */
export async function printEposHttp(host: string, bytes: Uint8Array, secure: boolean): Promise<void> {
  const way = secure ? 'ePOS HTTPS' : 'ePOS HTTP';
  console.log(`[PrinterManager] ${way} POST to ${host} (${bytes.length} bytes)`);
  const timeoutMs = jobLimitMs(bytes);
  const printerLimitMs = Math.max(PRINTER_LIMIT_MS, timeoutMs);
  const start = now();
  const answer = await deviceHttp({
    method: 'POST',
    url: `${secure ? 'https' : 'http'}://${host}/cgi-bin/epos/service.cgi?devid=local_printer&timeout=${printerLimitMs}`,
    headers: { 'Content-Type': 'text/xml; charset=utf-8', SOAPAction: '""' },
    body: eposBody(bytes),
    timeoutMs,
    connectMs: CONNECT_LIMIT_MS,
  }).catch((error) => {
    throw hadHostCall(error) ? new PrinterTrouble(NO_ANSWER) : error;
  });
  if ('failed' in answer) {
    if (answer.isSent) throw new PrinterTrouble(NO_ANSWER);
    const waited = Math.round((now() - start) / 1000);
    throw new Error(answer.failed === 'ETIMEDOUT' ? `${way} timeout (${waited}s)` : answer.failed);
  }
  if (answer.status < 200 || answer.status > 299) throw new Error(`${way} ${answer.status}`);
  const text = new TextDecoder().decode(answer.body);
  console.log(`[PrinterManager] ${way}:`, text.slice(0, 200));
  // Whatever else answers on this port has not printed.
  if (/\ssuccess="(true|1)"/.test(text)) return;
  const code = /\scode="([^"]+)"/.exec(text)?.[1] ?? 'unknown';
  throw code.startsWith('EPTR_') || code === NO_ANSWER ? new PrinterTrouble(code) : new Error(`ePOS error: ${code}`);
}

/** The bytes as they are, on the printer's own port. */
export async function printTcpRaw(address: string, bytes: Uint8Array, onWritten?: () => void): Promise<void> {
  const { host, port } = networkAddress(address);
  try {
    await sendRawBytes(host, port, bytes, onWritten);
    console.log(`[PrinterManager] TCP took ${bytes.length} bytes at ${host}:${port}`);
  } catch (error) {
    if (error instanceof TcpError && error.code === 'ETIMEDOUT') {
      console.warn('[PrinterManager] TCP timeout after 15s');
      throw new Error(printFailureText('printer_err_tcp_timeout'));
    }
    console.warn('[PrinterManager] TCP error:', messageOf(error));
    throw new Error(`${printFailureText('printer_err_unreachable')}: ${messageOf(error)}`);
  }
}

/**
 * Tries ePOS-Print over HTTPS, then over HTTP, then the raw bytes. The first that works ends it. So does a printer that
 * says what is wrong: raw, the job would count as printed and come out when the paper is back. And so does one that has the
 * job and gives no answer: it may be printing.
 */
async function printSomehow(address: string, bytes: Uint8Array, onWritten: () => void): Promise<void> {
  const { host } = networkAddress(address);
  const ways: [string, () => Promise<void>][] = [
    ['ePOS HTTPS', () => printEposHttp(host, bytes, true)],
    ['ePOS HTTP', () => printEposHttp(host, bytes, false)],
    ['TCP', () => printTcpRaw(address, bytes, onWritten)],
  ];
  const notes: string[] = [];
  for (const [name, print] of ways) {
    try {
      return await print();
    } catch (error) {
      if (error instanceof PrinterTrouble) throw error;
      notes.push(`${name}: ${messageOf(error)}`);
      console.warn(`[PrinterManager] ${name} failed:`, messageOf(error));
    }
  }
  const hint = printFailureText('printer_err_secure_hint', { host });
  throw new Error(`${[printFailureText('printer_err_failed'), ...notes].join('\n')}\n\n${hint}`);
}

/** By host, while a printer has a job: ends with whether it kept silent. */
const turns = new Map<string, Promise<boolean>>();

/**
 * One job after the other: the second would wait for the paper of the first, and count as unanswered. Jobs that wait for a
 * printer which turns out to be silent fail with the one before them.
 */
export async function printNetwork(address: string, bytes: Uint8Array, onWritten = () => {}): Promise<void> {
  const { host } = networkAddress(address);
  const before = turns.get(host);
  let end: (isSilent: boolean) => void = () => {};
  const turn = new Promise<boolean>((resolve) => {
    end = resolve;
  });
  turns.set(host, turn);
  void turn.then(() => turns.get(host) === turn && turns.delete(host));
  if (await before) {
    end(true);
    throw new Error(printFailureText('printer_err_unreachable'));
  }
  const start = now();
  const written = () => {
    end(false);
    onWritten();
  };
  try {
    await printSomehow(address, bytes, written);
  } catch (error) {
    const hasAnswered = error instanceof PrinterTrouble && !error.mayHavePrinted;
    end(!hasAnswered && now() - start >= CONNECT_LIMIT_MS);
    throw error;
  }
  end(false);
}

/** Whether anything listens on the printer's port. */
export function answersOnNetwork(address: string): Promise<boolean> {
  const { host, port } = networkAddress(address);
  return answersRaw(host, port);
}
