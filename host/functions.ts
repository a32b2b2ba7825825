import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createCredentialFile } from './credentials.ts';
import { type DevicePorts, type DeviceRequest, deviceRequest } from './deviceRequest.ts';
import { networkState, watchNetwork } from './network.ts';
import { openStorage } from './storage.ts';
import { createTcp } from './tcp.ts';

/** What the host tells the page by itself. */
export interface HostEvents {
  networkChanged(state: ReturnType<typeof networkState>): void;
  tcpData(connection: number, bytes: Uint8Array): void;
  /** `error` is the system's code, such as "ECONNRESET"; absent when the other side closed in order. */
  tcpClosed(connection: number, error?: string): void;
  tcpAccepted(listener: number, connection: number, address: string): void;
}

export type HostFunctions = ReturnType<typeof createHostFunctions>['functions'];

/** All that a page cannot have by itself. Tests call these in-process, the page over its connection. */
export function createHostFunctions(dataDir: string, events: HostEvents, devicePorts?: DevicePorts, service = '') {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 });
  const storage = openStorage(join(dataDir, 'store'));
  const credentials = createCredentialFile(join(dataDir, 'credentials.json'));
  const tcp = createTcp(events);
  const stopNetwork = watchNetwork(events.networkChanged);
  return {
    functions: {
      /** Value of one key, or null. */
      read: storage.read,
      /** All keys with this beginning and their values. */
      readAll: storage.readAll,
      /** Writes the given values and removes the keys given as null, in one step: all of them or none. */
      write: storage.write,
      readCredential: credentials.read,
      writeCredential: credentials.write,
      tcpConnect: tcp.connect,
      tcpListen: tcp.listen,
      tcpWrite: tcp.write,
      tcpClose: tcp.close,
      deviceRequest: (request: DeviceRequest) => deviceRequest(request, devicePorts),
      networkState: async () => networkState(),
      /** Where everybody else reaches the service. */
      serviceAddress: async () => service,
    },
    /** Ends what belongs to one page: its sockets. */
    releasePage: tcp.closeAll,
    close: async () => {
      stopNetwork();
      tcp.closeAll();
      await storage.close();
    },
  };
}
