import { toHex } from '../../platform/bytes.ts';
import { deviceHttp } from '../../platform/deviceHttp.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { TcpError } from '../../platform/tcp.ts';
import { PrinterTrouble } from '../printerTrouble.ts';
import { printFailureText } from '../printText.ts';
import { answersRaw, sendRawBytes } from './rawConnection.ts';

/** Where printers take bytes as they are. */
export const RAW_PORT = 9100;
/** A printer may be known by these ports, but they speak protocols of their own: bytes sent there never reach the paper. */
const OTHER_PROTOCOLS = [515, 631];
const JOB_LIMIT_MS = 15000;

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
  if (/\ssuccess="(true|1)"/.test(text)) return;
  const code = /\scode="([^"]+)"/.exec(text)?.[1] ?? 'unknown';
  throw code.startsWith('EPTR_') ? new PrinterTrouble(code) : new Error(`ePOS error: ${code}`);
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
 * Tries ePOS-Print over HTTPS, then over HTTP, then the raw bytes. The first that works ends it, and so does a printer
 * that says what is wrong: raw, the job would count as printed and come out when the paper is back.
 */
export async function printNetwork(address: string, bytes: Uint8Array, onWritten?: () => void): Promise<void> {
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

/** Whether anything listens on the printer's port. */
export function answersOnNetwork(address: string): Promise<boolean> {
  const { host, port } = networkAddress(address);
  return answersRaw(host, port);
}
