import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { lastingPort } from '../demo/lastingPort.ts';
import { printers } from '../demo/printers.ts';
import { startDemoService } from '../demo/service.ts';
import { startHost } from '../host/host.ts';
import { openStorage } from '../host/storage.ts';

export type OpenShop = Awaited<ReturnType<typeof openShop>>;

/** Nobody needs to be told how the register works, or what is new. */
const knownToItsUsers = { pos3_first_run_hint_seen: 'true', pos_whatsnew_shown_330: '1' };
/** Paper is read as text here; on images there is nothing to read. */
const printsText = {
  printer_render_modes_v1: JSON.stringify(Object.fromEntries(printers.map(({ id }) => [id, 'text']))),
};
/** A device that knows where it stands. */
export const atSonnegg = { pos_locationId: 'sonnegg' };

/** The built register with a device of its own, which begins with what is stored here. */
async function openRegister(
  { url, devicePorts, deviceNetwork }: Awaited<ReturnType<typeof startDemoService>>,
  stored: Record<string, string>,
  scripts?: Record<string, string>,
) {
  const dataDir = await mkdtemp(join(tmpdir(), 'register-'));
  const storage = openStorage(join(dataDir, 'store'));
  await storage.write({ ...knownToItsUsers, ...printsText, ...stored });
  await storage.close();
  const port = await lastingPort();
  const start = () =>
    startHost({ port, dataDir, pageDir: 'dist/page', service: url, devicePorts, deviceNetwork, scripts });
  let host = await start();
  return {
    url: host.url,
    restartHost: async () => {
      await host.close();
      host = await start();
    },
    close: async () => {
      await host.close();
      await rm(dataDir, { recursive: true, maxRetries: 5 }); // a write may still be under way
    },
  };
}

/** A demonstration shop of its own with a register, on free ports. */
export async function openShop(stored: Record<string, string> = atSonnegg, { withMakersModules = false } = {}) {
  const service = await startDemoService();
  const register = await openRegister(service, stored, withMakersModules ? service.scripts : undefined);
  const more: (typeof register)[] = [];
  return {
    ...register,
    service,
    /** Puts one more register beside the first, and answers its address. */
    openAnother: async (): Promise<string> => {
      const another = await openRegister(service, atSonnegg);
      more.push(another);
      return another.url;
    },
    close: async () => {
      for (const { close } of [register, ...more]) await close();
      await service.close();
    },
  };
}
