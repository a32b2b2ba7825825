import { after, type Stop } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { connectTcp, type TcpConnection } from '../../platform/tcp.ts';
import { resolveAndShowCaller } from '../callers/callerCard.ts';
import { published } from './published.ts';
import { receivedText } from './receivedText.ts';
import { rememberCalls } from './recentCalls.ts';

/*
 * The shop's router tells of its calls on a port of its own, once that was switched on at a telephone:
 *
 *   24.12.26 18:42:07;RING;0;0794123308;0525550100;SIP0;
 *
 * The connection comes back by itself as long as the monitor is on, whoever is signed in.
 */

/** "1" when the shop's router reports calls. */
export const FRITZ_ENABLED_KEY = 'pos_fritz_enabled';
export const FRITZ_IP_KEY = 'pos_fritz_ip';

export type FritzStatus = 'off' | 'connecting' | 'connected' | 'error';

const PORT = 1012;
const CONNECT_WITHIN_MS = 5000;
const RECONNECT_MS = 5000;
const MOST_WAITING = 16_384;

const status = published<FritzStatus>('off');
export const getFritzStatus = status.get;
export const onFritzStatus = status.on;

let isOn = false;
let host = '';
let stopReconnect: Stop = () => {};
/** Ends the connection in use. Whatever it still reports concerns nobody. */
let leaveConnection: Stop = () => {};
const isNewCall = rememberCalls();

function handleLine(line: string): void {
  const [, event, connectionId = '', caller] = line.trim().split(';');
  if (event !== 'RING' || caller === undefined) return;
  const phone = caller.trim();
  if (phone && isNewCall(`${connectionId}:${phone}`)) void resolveAndShowCaller(phone, { log: true });
}

function connect(): void {
  stopReconnect();
  leaveConnection();
  if (isOn && host) openConnection();
  else status.set('off');
}

function openConnection(): void {
  let isInUse = true;
  let connection: TcpConnection | undefined;
  const leave = () => {
    isInUse = false;
    connection?.close(true);
  };
  const fail = () => {
    if (!isInUse) return;
    leave();
    status.set('error');
    stopReconnect = after(RECONNECT_MS, connect);
  };
  const received = receivedText('\n');
  const onData = (bytes: Uint8Array) => {
    if (!isInUse) return;
    received.add(bytes);
    for (const line of received.takeParts()) handleLine(line);
    // A line without an end is no router's, and would fill the memory.
    if (received.length() > MOST_WAITING) fail();
  };
  leaveConnection = leave;
  status.set('connecting');
  connectTcp(host, PORT, CONNECT_WITHIN_MS, { onData, onClose: fail }).then((opened) => {
    connection = opened;
    // Nobody can call off what is being opened.
    if (isInUse) status.set('connected');
    else opened.close(true);
  }, fail);
}

export function startFritzMonitor(address: string): void {
  isOn = true;
  host = address.trim();
  storage.change({ [FRITZ_ENABLED_KEY]: '1', [FRITZ_IP_KEY]: host }).catch(() => {});
  connect();
}

/** The router's address stays for the next time. */
export function stopFritzMonitor(): void {
  isOn = false;
  stopReconnect();
  leaveConnection();
  storage.set(FRITZ_ENABLED_KEY, '0').catch(() => {});
  status.set('off');
}

/** Follows the router's calls, where that is switched on. */
export async function startFritzMonitorFromStorage(): Promise<void> {
  const read = Promise.all([storage.get(FRITZ_ENABLED_KEY), storage.get(FRITZ_IP_KEY)]);
  const [enabled, address] = await read.catch(() => []);
  if (enabled === '1' && address) startFritzMonitor(address);
}
