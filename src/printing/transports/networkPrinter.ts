import { after, now, sleep } from '../../platform/clock.ts';
import { deviceHttp } from '../../platform/deviceHttp.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { connectTcp, type TcpConnection, TcpError } from '../../platform/tcp.ts';
import { printFailureText } from '../printText.ts';

const DEFAULT_PORT = 9100;
const JOB_LIMIT_MS = 15000;
const PROBE_LIMIT_MS = 1000;
/** Some printers throw away what they have not printed yet when the connection closes. */
const OPEN_AFTER_WRITE_MS = 3000;

function networkAddress(address: string): { host: string; port: number } {
  const [host = '', port] = address.split(':');
  return { host, port: Number(port) || DEFAULT_PORT };
}

const hexDigits = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

const eposBody = (bytes: Uint8Array): string => `<?xml version="1.0" encoding="utf-8"?>
<s:Envelope xmlns:s="http://schemas.xmlsoap.org/soap/envelope/">
  <s:Body>
    <epos-print xmlns="http://www.epson-pos.com/schemas/2011/03/epos-print">
      <command>${Array.from(bytes, (byte) => hexDigits[byte]).join('')}</command>
    </epos-print>
  </s:Body>
</s:Envelope>`;

/** Epson's ePOS-Print, always on the port of its scheme. */
export async function printEposHttp(host: string, bytes: Uint8Array, secure: boolean): Promise<void> {
  const way = secure ? 'ePOS HTTPS' : 'ePOS HTTP';
  console.log(`[PrinterManager] ${way} POST to ${host} (${bytes.length} bytes)`);
  const answer = await deviceHttp({
    method: 'POST',
    url: `${secure ? 'https' : 'http'}://${host}/cgi-bin/epos/service.cgi?devid=local_printer&timeout=30000`,
    headers: { 'Content-Type': 'text/xml; charset=utf-8', SOAPAction: '""' },
    body: eposBody(bytes),
    timeoutMs: JOB_LIMIT_MS,
  });
  if ('failed' in answer) throw new Error(answer.failed === 'ETIMEDOUT' ? `${way} timeout (15s)` : answer.failed);
  if (answer.status < 200 || answer.status > 299) throw new Error(`${way} ${answer.status}`);
  const text = new TextDecoder().decode(answer.body);
  console.log(`[PrinterManager] ${way}:`, text.slice(0, 200));
  // Whatever else answers on this port has not printed.
  if (!/\ssuccess="(true|1)"/.test(text))
    throw new Error(`ePOS error: ${/\scode="([^"]+)"/.exec(text)?.[1] ?? 'unknown'}`);
}

/** Rejects with a `TcpError` when the work takes longer. */
async function within<Result>(ms: number, work: Promise<Result>): Promise<Result> {
  let stop = () => {};
  const late = new Promise<never>((_, reject) => {
    stop = after(ms, () => reject(new TcpError('ETIMEDOUT')));
  });
  return Promise.race([work, late]).finally(stop);
}

/** The bytes as they are, on the printer's own port. */
export async function printTcpRaw(address: string, bytes: Uint8Array): Promise<void> {
  const { host, port } = networkAddress(address);
  const start = now();
  const msLeft = () => JOB_LIMIT_MS - (now() - start);
  let connection: TcpConnection | undefined;
  try {
    let onClose: (error?: string) => void = () => {};
    const closed = new Promise<string | undefined>((resolve) => {
      onClose = resolve;
    });
    connection = await connectTcp(host, port, msLeft(), { onClose });
    console.log(`[PrinterManager] TCP connected to ${host}:${port} (${bytes.length} bytes)`);
    const closedTooEarly = closed.then((error) => {
      throw new TcpError(error ?? 'ECONNRESET');
    });
    await within(msLeft(), Promise.race([connection.write(bytes), closedTooEarly]));
    console.log('[PrinterManager] TCP data written, closing...');
    const error = await Promise.race([closed, sleep(Math.min(OPEN_AFTER_WRITE_MS, msLeft()))]);
    if (error) throw new TcpError(error);
    connection.close();
  } catch (error) {
    connection?.close(true);
    if (error instanceof TcpError && error.code === 'ETIMEDOUT') {
      console.warn('[PrinterManager] TCP timeout after 15s');
      throw new Error(printFailureText('printer_err_tcp_timeout'));
    }
    console.warn('[PrinterManager] TCP error:', messageOf(error));
    throw new Error(`${printFailureText('printer_err_unreachable')}: ${messageOf(error)}`);
  }
}

/** Tries ePOS-Print over HTTPS, then over HTTP, then the raw bytes; the first that works ends it. */
export async function printNetwork(address: string, bytes: Uint8Array): Promise<void> {
  const { host } = networkAddress(address);
  const ways: [string, () => Promise<void>][] = [
    ['ePOS HTTPS', () => printEposHttp(host, bytes, true)],
    ['ePOS HTTP', () => printEposHttp(host, bytes, false)],
    ['TCP', () => printTcpRaw(address, bytes)],
  ];
  const notes: string[] = [];
  for (const [name, print] of ways) {
    try {
      return await print();
    } catch (error) {
      notes.push(`${name}: ${messageOf(error)}`);
      console.warn(`[PrinterManager] ${name} failed:`, messageOf(error));
    }
  }
  const hint = printFailureText('printer_err_secure_hint', { host });
  throw new Error(`${[printFailureText('printer_err_failed'), ...notes].join('\n')}\n\n${hint}`);
}

/** Whether anything listens on the printer's port. */
export async function answersOnNetwork(address: string): Promise<boolean> {
  const { host, port } = networkAddress(address);
  const connection = await connectTcp(host, port, PROBE_LIMIT_MS).catch(() => undefined);
  connection?.close(true);
  return connection !== undefined;
}
