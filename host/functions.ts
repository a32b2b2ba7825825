import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createAcceptedSecrets } from './acceptedSecrets.ts';
import { createCredentialFile } from './credentials.ts';
import { type DevicePorts, whereItReallyIs } from './devicePorts.ts';
import { type DeviceRequest, deviceRequest } from './deviceRequest.ts';
import { checkRoom, createDiskWatch } from './disk.ts';
import { browseServices } from './dnsSd.ts';
import { networkState, watchNetwork } from './network.ts';
import { createRegisterLock } from './registerLock.ts';
import { openStorage } from './storage.ts';
import { createTcp } from './tcp.ts';
import { createUpdates, type UpdateSettings } from './updates.ts';
import type { HostEvents } from './wire.ts';

export interface HostSettings extends UpdateSettings {
  /** Address of the service. One on this very device is reached without a network. */
  service?: string;
  devicePorts?: DevicePorts | undefined;
  /** The register's address in the only network where it looks for devices; in every network when absent. */
  deviceNetwork?: string | undefined;
}

export type HostFunctions = ReturnType<typeof createHostFunctions>['functions'];

/** All that a page cannot have by itself. Tests call these in-process, the page over its connection. */
export function createHostFunctions(dataDir: string, events: HostEvents, settings: HostSettings = {}) {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 });
  const storage = openStorage(join(dataDir, 'store'));
  const credentials = createCredentialFile(join(dataDir, 'credentials.json'));
  const secrets = createAcceptedSecrets(join(dataDir, 'accepted.json'));
  const tcp = createTcp(events);
  const updates = createUpdates(join(dataDir, 'update'), events.updateProgress, settings);
  const network = () => networkState(settings.service, settings.deviceNetwork);
  const stopNetwork = watchNetwork(network, events.networkChanged);
  const disk = createDiskWatch(dataDir, events.diskChanged);
  const lock = createRegisterLock(join(dataDir, 'locked'), disk.failed);
  return {
    functions: {
      /** Value of one key, or null. */
      read: storage.read,
      /** The same for a long text. */
      readBlob: async (key: string): Promise<Blob | null> => {
        const text = await storage.read(key);
        return text === null ? null : new Blob([text]);
      },
      /** All keys with this beginning and their values. */
      readAll: storage.readAll,
      /** Writes the given values and removes the keys given as null, in one step: all of them or none. */
      write: (changes: Record<string, string | null>) => disk.watched(storage.write(changes)),
      /** Writes a long text, unless the next sales would have no room beside it. */
      writeBlob: async (key: string, text: Blob) => {
        await checkRoom(dataDir, text.size);
        await disk.watched(storage.write({ [key]: await text.text() }));
      },
      readCredential: credentials.read,
      writeCredential: (key: string, value: string | null) => disk.watched(credentials.write(key, value)),
      keepSecret: secrets.keep,
      checkSecret: secrets.check,
      forgetSecret: secrets.forget,
      isLocked: lock.isLocked,
      setLocked: lock.setLocked,
      tcpConnect: (address: string, port: number, timeoutMs: number) => {
        const place = whereItReallyIs(address, port, settings.devicePorts);
        return tcp.connect(place.host, place.port, timeoutMs);
      },
      tcpListen: (port: number, device?: string) =>
        tcp.listen(whereItReallyIs('', port, settings.devicePorts).port, device),
      tcpWrite: tcp.write,
      tcpClose: tcp.close,
      deviceRequest: (request: DeviceRequest) => deviceRequest(request, settings.devicePorts),
      browseServices: (types: string[], durationMs: number) =>
        browseServices(types, durationMs, settings.deviceNetwork),
      networkState: async () => network(),
      offeredUpdate: updates.offered,
      canInstallUpdates: updates.canInstall,
      downloadUpdate: updates.download,
      cancelUpdate: updates.cancel,
      installUpdate: updates.install,
    },
    /** For writes that only note something: without them the host goes on. */
    diskFailed: disk.failed,
    /** What a page that connects has to know, also one that missed a change while the connection was down. */
    tellState: () => {
      events.networkChanged(network());
      events.diskChanged(disk.state());
    },
    /** Ends what belongs to one page: its sockets. */
    releasePage: tcp.closeAll,
    close: async () => {
      stopNetwork();
      disk.stop();
      tcp.closeAll();
      await updates.cancel();
      await storage.close();
    },
  };
}
