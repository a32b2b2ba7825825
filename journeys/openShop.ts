import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startDemoService } from '../demo/service.ts';
import { startHost } from '../host/host.ts';
import { openStorage } from '../host/storage.ts';

export type OpenShop = Awaited<ReturnType<typeof openShop>>;

/** Nobody needs to be told how the register works, or what is new. */
const knownToItsUsers = { pos3_first_run_hint_seen: 'true', pos_whatsnew_shown_330: '1' };

/** The built register on a demonstration shop of its own, on free ports. Its device begins with what is stored here. */
export async function openShop(stored: Record<string, string> = { pos_locationId: 'sonnegg' }) {
  const dataDir = await mkdtemp(join(tmpdir(), 'register-'));
  const storage = openStorage(join(dataDir, 'store'));
  await storage.write({ ...knownToItsUsers, ...stored });
  await storage.close();
  const service = await startDemoService();
  const start = (port: number) =>
    startHost({
      port,
      dataDir,
      pageDir: 'dist/page',
      service: service.url,
      devicePorts: service.devicePorts,
      deviceNetwork: service.deviceNetwork,
    });
  let host = await start(0);
  return {
    url: host.url,
    service,
    restartHost: async () => {
      await host.close();
      host = await start(Number(new URL(host.url).port));
    },
    close: async () => {
      await host.close();
      await service.close();
      await rm(dataDir, { recursive: true });
    },
  };
}
