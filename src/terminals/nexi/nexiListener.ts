import { after, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { listenTcp, type TcpConnection, type TcpHandlers } from '../../platform/tcp.ts';
import { buildDeviceResponse, handleDeviceRequest } from './deviceRequests.ts';
import { loadNexiConfig, NEXI_DEFAULT_WORKSTATION_ID, type NexiConfig } from './nexiConfig.ts';
import { consoleTag } from './nexiExchange.ts';
import { nexiLog } from './nexiLog.ts';
import { frame, makeFrameReader } from './opiFrame.ts';
import { rootTag } from './opiText.ts';

/*
 * The terminal may also connect to the register itself, to hand over receipts and texts for its displays.
 */

const IDLE_MS = 60_000;

interface Listener {
  port: number;
  status: 'off' | 'listening' | 'error';
}

let listener: Listener = { port: 0, status: 'off' };
let stopServer = () => {};
let fallbackWorkstationId = NEXI_DEFAULT_WORKSTATION_ID;
/** Nobody else may write on a guest's receipt. */
let terminalAddress: string | undefined;

function serve(connection: TcpConnection): TcpHandlers {
  let stopIdle: Stop = () => {};
  const wait = () => {
    stopIdle();
    stopIdle = after(IDLE_MS, () => connection.close());
  };
  const answer = async (message: string) => {
    console.log('[Nexi] CH1 <-', consoleTag(message));
    nexiLog('CH1 <- (Terminal→Kasse)', message);
    if (rootTag(message) !== 'DeviceRequest') return;
    handleDeviceRequest(message);
    const response = buildDeviceResponse(message, fallbackWorkstationId);
    nexiLog('CH1 -> DeviceResponse', response);
    try {
      await connection.write(frame(response));
    } catch (error) {
      console.warn('[Nexi] CH1 write failed', messageOf(error));
      nexiLog('CH1 ERROR', messageOf(error));
    }
  };
  const read = makeFrameReader(
    (message) => void answer(message),
    (error) => {
      console.warn('[Nexi] CH1 frame error', error.message);
      connection.close();
    },
  );
  wait();
  return {
    onData: (bytes) => {
      wait();
      read(bytes);
    },
    onClose: () => stopIdle(),
  };
}

export function stopNexiListener(): void {
  stopServer();
  stopServer = () => {};
  listener = { ...listener, status: 'off' };
}

/** Makes sure that the register listens there for its terminal, and for nobody else once its address is known. */
export function startNexiListener(port: number, workstationId?: string, terminalIp = terminalAddress): void {
  if (workstationId) fallbackWorkstationId = workstationId;
  const isSame = listener.port === port && terminalIp === terminalAddress;
  terminalAddress = terminalIp;
  if (isSame && listener.status === 'listening') return;
  stopNexiListener();
  const started: Listener = { port, status: 'listening' };
  listener = started;
  const isCurrent = () => listener === started;
  listenTcp(port, serve, terminalIp).then(
    (server) => {
      if (!isCurrent()) {
        server.close();
        return;
      }
      stopServer = server.close;
      console.log('[Nexi] CH1 listening on', port);
    },
    (error) => {
      console.warn('[Nexi] CH1 cannot listen', messageOf(error));
      if (isCurrent()) listener = { port, status: 'error' };
    },
  );
}

export const getNexiListenerStatus = (): Readonly<Listener> => listener;

/** Listens for the stored terminal; null, and nothing is started, where none is set up. */
export async function startNexiListenerFromStorage(): Promise<NexiConfig | null> {
  const config = await loadNexiConfig();
  if (config) startNexiListener(config.listenPort, config.workstationId, config.terminalIp);
  return config;
}
