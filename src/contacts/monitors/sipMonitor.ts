import { after, now, type Stop } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { listenTcp, type TcpConnection, type TcpHandlers } from '../../platform/tcp.ts';
import { resolveAndShowCaller } from '../callers/callerCard.ts';
import { published } from './published.ts';
import { receivedText } from './receivedText.ts';
import { rememberCalls } from './recentCalls.ts';
import { buildResponse, extractCaller, pickHeader } from './sipMessage.ts';

/*
 * A telephone adapter on the shop's line passes each call on to the register as a SIP request over TCP. The register reads
 * who calls and answers that it is busy: it never takes a call.
 */

/** "1" when a telephone adapter reports calls. */
export const SIPMON_ENABLED_KEY = 'pos_sipmon_enabled';
export const SIP_PORT = 5060;

export type SipStatus = 'off' | 'listening' | 'error';

const IDLE_MS = 30_000;
const MOST_WAITING = 16_384;

const status = published<SipStatus>('off');
export const getSipStatus = status.get;
export const onSipStatus = status.on;

type Server = Awaited<ReturnType<typeof listenTcp>>;

let isOn = false;
/** Each start takes the place of the one before. */
let starts = 0;
let server: Promise<Server | undefined> = Promise.resolve(undefined);
/** Adapters may keep a connection for days. */
const connections = new Set<TcpConnection>();
const isNewCall = rememberCalls();

function handleInvite(message: string): string {
  const caller = extractCaller(pickHeader(message, 'From', 'f'));
  const callId = pickHeader(message, 'Call-ID', 'i');
  if (caller) {
    const keys = [...(callId ? [`id:${callId}`] : []), `nr:${caller}`];
    if (isNewCall(...keys)) void resolveAndShowCaller(caller, { log: true });
  }
  return buildResponse(message, '486 Busy Here', `pos${now() % 100_000}`);
}

/** The answer to a message, if it gets one. What follows a header's end begins the next message, also a body. */
function answerTo(message: string): string | undefined {
  const method = message.split(/\s/, 1)[0]?.toUpperCase();
  if (method === 'INVITE') return handleInvite(message);
  return method === 'OPTIONS' ? buildResponse(message, '200 OK', 'pos') : undefined;
}

function attach(connection: TcpConnection): TcpHandlers {
  if (!isOn) {
    connection.close(true);
    return {};
  }
  const received = receivedText('\r\n\r\n');
  let stopIdle: Stop = () => {};
  const end = () => {
    stopIdle();
    connections.delete(connection);
  };
  const cut = () => {
    end();
    connection.close(true);
  };
  const waitForMore = () => {
    stopIdle();
    stopIdle = after(IDLE_MS, cut);
  };
  const handle = (message: string) => {
    try {
      const answer = answerTo(message);
      if (answer) connection.write(new TextEncoder().encode(answer)).catch(() => {});
    } catch {
      // Nobody could say who calls.
    }
  };
  connections.add(connection);
  waitForMore();
  return {
    onData: (bytes) => {
      if (!connections.has(connection)) return;
      waitForMore();
      received.add(bytes);
      if (received.length() > MOST_WAITING) return cut();
      for (const message of received.takeParts()) handle(message);
    },
    onClose: end,
  };
}

function startServer(): void {
  starts += 1;
  const start = starts;
  const isCurrent = () => isOn && start === starts;
  status.set(isOn ? 'listening' : 'off');
  // The port is free for the next one only when the last has let it go.
  server = server.then(async (last) => {
    last?.close();
    if (!isCurrent()) return undefined;
    try {
      const opened = await listenTcp(SIP_PORT, attach);
      if (isCurrent()) status.set('listening');
      return opened;
    } catch {
      if (isCurrent()) status.set('error');
      return undefined;
    }
  });
}

export function startSipMonitor(): void {
  isOn = true;
  storage.set(SIPMON_ENABLED_KEY, '1').catch(() => {});
  startServer();
}

export function stopSipMonitor(): void {
  isOn = false;
  startServer();
  for (const connection of connections) connection.close(true);
  connections.clear();
  storage.set(SIPMON_ENABLED_KEY, '0').catch(() => {});
}

/** Listens for the adapter's calls, where that is switched on. */
export async function startSipMonitorFromStorage(): Promise<void> {
  const enabled = await storage.get(SIPMON_ENABLED_KEY).catch(() => null);
  if (enabled === '1') startSipMonitor();
}
