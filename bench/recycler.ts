import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startDemoService } from '../demo/service.ts';
import { createHostFunctions } from '../host/functions.ts';
import { useCartStore } from '../src/cart/cartStore.ts';
import { usePaymentStore } from '../src/payment/paying/paymentStore.ts';
import { handleCashRecyclerPay } from '../src/payment/recycler/cashRecyclerPay.ts';
import { useRecyclerPayment } from '../src/payment/recycler/recyclerPaymentStore.ts';
import { credentials } from '../src/platform/credentials.ts';
import { hostEvents, useHostFunctions as playHost } from '../src/platform/host.ts';
import { setServiceAddress } from '../src/platform/serviceAddress.ts';
import { setApiSession } from '../src/service/api.ts';
import { CashRecyclerClient } from '../src/terminals/recycler/cashRecyclerClient.ts';
import { resolveCashRecyclerConfig } from '../src/terminals/recycler/recyclerConfig.ts';
import type { Figure } from './figure.ts';

const session = { user: { id: 'sandra' }, posLocationId: null, isLoggedIn: true, logout: async () => {} };

let service: Awaited<ReturnType<typeof startDemoService>>;
let host: ReturnType<typeof createHostFunctions>;
let dataDir: string;
let machine: CashRecyclerClient;

const until = async (check: () => unknown): Promise<void> => {
  while (!check()) await new Promise((resolve) => setImmediate(resolve));
};

/** From the machine's "finished" until the service has the booking before it. */
async function payAtMachine(): Promise<number> {
  const { shop } = service;
  const { recycler } = shop.terminals;
  const bread = shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'ruchbrot');
  const cash = shop.paymentTypes.find(({ isCash }) => isCash);
  if (!bread || !cash) throw new Error('Nothing to sell, or nothing to pay with.');
  useCartStore.getState().addItem(bread, { variant: bread.variants[0], fromCatalogue: true });
  usePaymentStore.setState({ selectedType: cash, isSplitMode: false, paidSplitLegs: [] });
  shop.requests = [];
  const paying = handleCashRecyclerPay();
  await until(() => recycler.payment);
  const finished = performance.now();
  recycler.insert(500);
  await until(() => shop.requests.some(({ url }) => url === '/pos/orders'));
  const took = performance.now() - finished;
  await paying;
  return took;
}

export const recycler: Figure = {
  name: 'From the cash recycler’s last coin to the booking',
  runs: 30,
  prepare: async () => {
    dataDir = mkdtempSync(join(tmpdir(), 'register-'));
    service = await startDemoService();
    host = createHostFunctions(dataDir, hostEvents);
    playHost(host.functions);
    setServiceAddress(service.url);
    setApiSession(() => session);
    service.shop.sessions.t1 = 'sandra';
    Object.assign(service.shop.recycler, { isOn: true, cash: { 50: 1000, 20: 1000, 10: 1000 } });
    await credentials.set('auth_token', 't1');
    const recyclerConfig = await resolveCashRecyclerConfig();
    useRecyclerPayment.setState({ recyclerConfig });
    machine = new CashRecyclerClient(recyclerConfig);
  },
  run: payAtMachine,
  peer: { name: 'one bare request to the machine', run: () => machine.status() },
  finish: async () => {
    await service.close();
    await host.close();
    rmSync(dataDir, { recursive: true });
  },
};
