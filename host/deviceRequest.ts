import { request as httpRequest } from 'node:http';
import { request as httpsRequest } from 'node:https';
import { type DevicePorts, whereItReallyIs } from './devicePorts.ts';

export interface DeviceRequest {
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  timeoutMs: number;
  /** So long a device may take to take the call; without it, all of `timeoutMs`. */
  connectMs?: number;
}

export type DeviceAnswer =
  /** Several cookies set at once stand on lines of their own. */
  | { status: number; headers: Record<string, string>; body: Uint8Array }
  /** No answer: the system's code, or "ETIMEDOUT" after the given time. `isSent`: the device may have got all of the request. */
  | { failed: string; isSent?: true };

function addressOf(url: string, ports: DevicePorts): URL {
  const address = new URL(url);
  const standard = address.protocol === 'https:' ? 443 : 80;
  const { host, port } = whereItReallyIs(address.hostname, Number(address.port) || standard, ports);
  address.hostname = host;
  address.port = String(port);
  return address;
}

/** No device has more to say, and one that never ends would fill the memory. */
const MOST_BYTES = 16 * 1024 * 1024;

/** HTTP to a device on the shop's network. Devices sign their own certificates, so those are not checked. */
export function deviceRequest(
  { method, url, headers = {}, body, timeoutMs, connectMs }: DeviceRequest,
  ports: DevicePorts = {},
): Promise<DeviceAnswer> {
  return new Promise((resolve) => {
    let isSent = false;
    const failWith = (failed: string) => resolve({ failed, ...(isSent && { isSent }) });
    const fail = (error: NodeJS.ErrnoException) => failWith(error.code ?? error.message);
    try {
      const send = url.startsWith('https:') ? httpsRequest : httpRequest;
      const signal = AbortSignal.timeout(timeoutMs);
      signal.addEventListener('abort', () => failWith('ETIMEDOUT'));
      const length = body === undefined ? {} : { 'content-length': String(Buffer.byteLength(body)) };
      const request = send(addressOf(url, ports), {
        method,
        headers: { ...length, ...headers },
        // Old printers know only old ciphers, and small devices drop a connection that is kept for later.
        rejectUnauthorized: false,
        minVersion: 'TLSv1',
        ciphers: 'DEFAULT:@SECLEVEL=0',
        agent: false,
        signal,
      });
      request.on('error', fail);
      request.on('finish', () => {
        isSent = true;
      });
      request.on('socket', (socket) => {
        if (!connectMs) return;
        const giveUp = () => request.destroy(Object.assign(new Error('no connection'), { code: 'ETIMEDOUT' }));
        const timer = setTimeout(giveUp, connectMs);
        for (const event of ['connect', 'close']) socket.once(event, () => clearTimeout(timer));
      });
      request.on('response', (answer) => {
        const parts: Buffer[] = [];
        let room = MOST_BYTES;
        answer.on('data', (part) => {
          room -= part.length;
          if (room < 0) answer.destroy(Object.assign(new Error('too long'), { code: 'EMSGSIZE' }));
          else parts.push(part);
        });
        answer.on('error', fail);
        answer.on('end', () =>
          resolve({
            status: answer.statusCode ?? 0,
            headers: Object.fromEntries(
              Object.entries(answer.headers).map(([name, value]) => [name, [value].flat().join('\n')]),
            ),
            body: Buffer.concat(parts),
          }),
        );
      });
      request.end(body);
    } catch (error) {
      fail(error as NodeJS.ErrnoException);
    }
  });
}
