import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import axios from 'axios';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startDemoService } from '../demo/service.ts';
import { startHost } from './host.ts';

let dataDir: string;
let service: Awaited<ReturnType<typeof startDemoService>>;
let host: Awaited<ReturnType<typeof startHost>>;
beforeAll(async () => {
  dataDir = await mkdtemp(join(tmpdir(), 'register-'));
  service = await startDemoService();
  service.shop.failures.push({ kind: 'slow', path: '/pos/staff' }, { kind: 'refuse', path: '/pos/login' });
  host = await startHost({ port: 0, dataDir, pageDir: 'src', service: service.url });
});
afterAll(async () => {
  await host.close();
  await service.close();
  await rm(dataDir, { recursive: true });
});

test.each([
  ['an unreachable port', 'http://127.0.0.1:9', {}, 'ERR_NETWORK'],
  ['a time-out', '/service/pos/staff', { timeout: 100 }, 'ETIMEDOUT'],
  ['an abort', '/service/pos/staff', { signal: AbortSignal.timeout(50) }, 'ERR_CANCELED'],
  ['a refusal', '/service/pos/login-session', {}, 'ERR_BAD_RESPONSE'],
])('%s gives %s', async (_name, url, options, code) => {
  await expect(axios.get(url, { adapter: 'fetch', baseURL: host.url, ...options })).rejects.toMatchObject({ code });
});
