import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, describe, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { credentials } from '../../platform/credentials.ts';
import { CashRecyclerClient, newSeqNo } from './cashRecyclerClient.ts';
import { endTransaction } from './endTransaction.ts';
import { hasEnded, mapLog, readTransaction } from './machineTransaction.ts';
import { resolveCashRecyclerConfig, saveCashRecyclerConfig } from './recyclerConfig.ts';

afterEach(() => setClock());

describe('what the machine says of a transaction', () => {
  test.for([
    [{ status: 0, statusTxt: 'Running' }, 0, true],
    [{ status: '0' }, 0, true],
    [{ status: null }, 90_000, false],
    [{ status: '' }, 90_000, false],
    [{ status: 3, statusTxt: 'Cancelled' }, 0, true],
    [{ status: 3, statusTxt: 'IDLE, waiting' }, 90_000, false],
    [{ status: 5 }, 40_000, false],
    [{ status: 5 }, 46_000, true],
    [{ status: -1 }, 46_000, false],
  ] as const)('%o after %i ms is its end: %s', ([record, ms, ended]) => {
    const transaction = readTransaction(record);
    expect(hasEnded(transaction, ms)).toBe(ended);
    expect(mapLog('07', 100, transaction).success).toBe(Number(record.status ?? 1) === 0 && record.status !== '');
  });

  test('each has a number of its own, of eleven digits', () => {
    setClock({ ...quickClock(1), now: () => 5_000_000_007 });
    const numbers = [newSeqNo(), newSeqNo()];
    expect(new Set(numbers).size).toBe(2);
    expect(numbers.every((number) => /^000000007\d\d$/.test(number))).toBe(true);
  });
});

describe('at the shop’s machine', () => {
  async function begin({ shop }: { shop: Shop }) {
    shop.recycler.isOn = true;
    shop.sessions.token = 'sandra';
    await credentials.set('auth_token', 'token');
    setClock(quickClock(20));
    const { recycler } = shop.terminals;
    const client = new CashRecyclerClient(await resolveCashRecyclerConfig());
    /** The guest puts these in, one after the other, as soon as the machine takes cash. */
    const guest = async (...values: number[]) => {
      while (!recycler.payment) await new Promise((resolve) => setTimeout(resolve, 5));
      for (const value of values) recycler.insert(value);
    };
    return { recycler, client, guest, before: recycler.cashCents };
  }

  test('a 50-franc note pays 32.40', async ({ service }) => {
    const { recycler, client, guest, before } = await begin(service);
    let seqNo = '';
    let asked = -1;
    const paying = client.pay(3240, 'POS-1', undefined, async (number) => {
      seqNo = number;
      asked = service.shop.recycler.transactions.length;
    });
    await guest(2000);
    expect(await client.isIdle()).toBe(false);
    await guest(2000);
    expect(await paying).toMatchObject({ success: true, cashInCents: 4000, cashOutCents: 760, amountCents: 3240 });
    expect([asked, recycler.cashCents - before, seqNo.length]).toEqual([0, 3240, 11]);
    expect(await endTransaction(client, seqNo, 0)).toMatchObject({ state: 'ended', last: { status: 0 } });
    expect(await endTransaction(client, '99', 0)).toMatchObject({ state: 'unknown' });
  });

  test.for(['lostStart', 'forgetful'] as const)('%s: the cash is given back', async (trouble, { service }) => {
    const { recycler, client, guest, before } = await begin(service);
    recycler.troubles.add(trouble);
    let seqNo = '';
    const paying = client.pay(3240, 'POS-1', undefined, async (number) => {
      seqNo = number;
    });
    await expect(paying).rejects.toThrow();
    await guest(2000);
    expect(await endTransaction(client, seqNo, 0)).toMatchObject({ state: 'ended', last: { cashOutCents: 2000 } });
    expect(recycler.cashCents).toBe(before);
  });

  test('one that says at once that it is busy is asked a few times a second', async () => {
    let asked = 0;
    let begun = 0;
    const machine = createServer((_, answer) => {
      begun ||= performance.now();
      asked++;
      answer.end(performance.now() - begun < 100 ? '{"status":5,"statusTxt":"busy"}' : '{"status":0}');
    }).listen(0, '127.0.0.1');
    await once(machine, 'listening');
    const { port } = machine.address() as AddressInfo;
    setClock(quickClock(20));
    const client = new CashRecyclerClient({
      enabled: true,
      host: '127.0.0.1',
      port: String(port),
      user: '',
      pass: '',
      device: '',
    });
    expect(await client.pay(3240, 'POS-1')).toMatchObject({ success: true });
    expect(asked).toBeLessThan(15);
    machine.close();
  });

  test('cash moves by hand, or nobody knows whether it did', async ({ service }) => {
    const { recycler, client, before } = await begin(service);
    expect(await client.collect(5005)).toMatchObject({ success: true, cashOutCents: 5005 });
    expect(await client.replenish(1250)).toMatchObject({ success: true });
    expect(recycler.cashCents - before).toBe(1250 - 5005);
    expect(await client.collect(9_000_000)).toMatchObject({ success: false, statusTxt: 'Not enough cash' });
    recycler.troubles.add('refusing');
    expect(await client.collect(100)).toMatchObject({ errorCode: 'UNRESOLVED', statusTxt: 'RefundUnresolved' });
    expect([await client.ping(), await client.isIdle(), await client.watermark()]).toEqual([false, false, null]);
  });

  test('a machine set on the device goes before the service’s', async ({ service }) => {
    await begin(service);
    const config = { enabled: true, host: ' 10.0.0.9 ', port: ' ', user: 'a', pass: ' b ', device: 'Theke 2' };
    await saveCashRecyclerConfig(config);
    const resolved = await resolveCashRecyclerConfig();
    expect(resolved).toEqual({ ...config, host: '10.0.0.9', port: '8080' });
    expect(new CashRecyclerClient(resolved).buildUrl('/x?y=1')).toBe('http://10.0.0.9:8080/api/x?y=1&device=Theke%202');
    await saveCashRecyclerConfig({ ...config, enabled: false });
    expect(await resolveCashRecyclerConfig()).toMatchObject({ host: '127.0.0.1', device: 'Theke' });
  });
});
