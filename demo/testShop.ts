import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test as base } from 'vitest';
import { createHostFunctions } from '../host/functions.ts';
import { setBuildSettings } from '../src/platform/buildSettings.ts';
import { hostEvents, useHostFunctions } from '../src/platform/host.ts';
import { setServiceAddress } from '../src/platform/serviceAddress.ts';
import { startDemoService } from './service.ts';

type Service = Awaited<ReturnType<typeof startDemoService>>;

/** A test with a demonstration shop of its own, reached by the register's own code over HTTP, and an empty device. */
export const test = base.extend<{ service: Service }>({
  // biome-ignore lint/correctness/noEmptyPattern: vitest reads the fixtures from the pattern
  service: async ({}, use) => {
    const dataDir = await mkdtemp(join(tmpdir(), 'register-'));
    const service = await startDemoService();
    const host = createHostFunctions(dataDir, hostEvents, {
      service: service.url,
      devicePorts: service.devicePorts,
    });
    useHostFunctions(host.functions);
    setServiceAddress(service.url);
    setBuildSettings({ service: service.url, serviceWeb: 'https://velnora.example' });
    await use(service);
    await service.close();
    await host.close();
    await rm(dataDir, { recursive: true, maxRetries: 5 });
  },
});
