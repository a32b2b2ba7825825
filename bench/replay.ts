import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleSale } from '../demo/sampleSale.ts';
import { startDemoService } from '../demo/service.ts';
import { createHostFunctions } from '../host/functions.ts';
import { credentials } from '../src/platform/credentials.ts';
import { hostEvents, useHostFunctions as playHost } from '../src/platform/host.ts';
import { setServiceAddress } from '../src/platform/serviceAddress.ts';
import { setApiSession } from '../src/service/api.ts';
import { useOfflineQueueStore } from '../src/service/queue/offlineQueueStore.ts';
import { drainQueue } from '../src/service/queue/offlineSync.ts';
import type { Figure } from './figure.ts';

const SALES = 1000;
const session = { user: { id: 'sandra' }, posLocationId: null, isLoggedIn: true, logout: async () => {} };

let service: Awaited<ReturnType<typeof startDemoService>>;
let host: ReturnType<typeof createHostFunctions>;
let dataDir: string;
let round = 0;

/** The same sales each time, under new keys. */
function newSales() {
  service.shop.orders = [];
  round += 1;
  return Array.from({ length: SALES }, (_, at) => sampleSale(service.shop, undefined, { clientId: `${round}-${at}` }));
}

async function replayAll(): Promise<void> {
  const queue = newSales().map((data) => ({
    id: String(data.clientId),
    method: 'POST',
    url: '/pos/orders',
    data,
    createdAt: Date.now(),
    attempts: 0,
  }));
  useOfflineQueueStore.setState({ queue });
  await drainQueue();
  if (service.shop.orders.length !== SALES) throw new Error('Not every sale was booked.');
}

async function sendBare(): Promise<void> {
  for (const sale of newSales()) {
    const answer = await fetch(`${service.url}/pos/orders`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: 'Bearer t1' },
      body: JSON.stringify(sale),
    });
    await answer.json();
  }
}

export const replay: Figure = {
  name: `Replaying ${SALES} queued sales`,
  runs: 5,
  prepare: async () => {
    dataDir = mkdtempSync(join(tmpdir(), 'register-'));
    service = await startDemoService();
    host = createHostFunctions(dataDir, hostEvents);
    playHost(host.functions);
    setServiceAddress(service.url);
    setApiSession(() => session);
    service.shop.sessions.t1 = 'sandra';
    await credentials.set('auth_token', 't1');
  },
  run: replayAll,
  peer: { name: 'the same requests sent bare', run: sendBare },
  finish: async () => {
    await service.close();
    await host.close();
    rmSync(dataDir, { recursive: true });
  },
};
