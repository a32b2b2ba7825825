import { afterEach, beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { credentials } from '../../platform/credentials.ts';
import { pressAlertButton, useNoticeStore } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import { useAuthStore } from '../../session/authStore.ts';
import type { SignedInUser } from '../../session/signedInUser.ts';
import { resolveCashRecyclerConfig } from './recyclerConfig.ts';
import { confirmMovement, execMovement, finishOpenMovement, setRecyclerScreenOpen } from './recyclerMovement.ts';
import { readRecyclerLevel, useRecyclerScreenStore } from './recyclerScreenStore.ts';

const KEY = 'cashrecycler_movement_open_v1';
const screen = useRecyclerScreenStore.getState;
const message = () => screen().movementMessage?.text;

beforeEach(() => {
  setClock(quickClock(20));
  useRecyclerScreenStore.setState(useRecyclerScreenStore.getInitialState());
  setRecyclerScreenOpen(true);
});
afterEach(() => {
  setClock();
  useAuthStore.setState({ user: null });
});

/** Somebody stands before the screen. */
async function open(shop: Shop, staffId = 'sandra') {
  shop.recycler.isOn = true;
  shop.sessions.token = staffId;
  await credentials.set('auth_token', 'token');
  useAuthStore.setState({ user: shop.staff.find(({ id }) => id === staffId) as SignedInUser });
  useRecyclerScreenStore.setState({ config: await resolveCashRecyclerConfig(), movementAmount: '12,5' });
  const { recycler } = shop.terminals;
  return {
    recycler,
    before: recycler.cashCents,
    movements: () => shop.cashBook.flatMap((each) => each.intoMachineCents ?? []),
  };
}

test.for([
  ['got lost', 'lost'],
  ['told of a fault', 'fault'],
] as const)(
  'cash is taken out after a question, and stands in the cash book once though the answer %s',
  async ([, kind], { service: { shop } }) => {
    const { recycler, before, movements } = await open(shop);
    shop.failures.push({ kind, path: '/cashrecycler/movement', times: 2 });
    confirmMovement('COLLECT');
    const [question] = useNoticeStore.getState().alerts;
    expect(question?.text).toBe('CHF 12.50 wirklich entnehmen? Physisches Geld!');
    pressAlertButton(question?.id ?? 0, question?.buttons.at(-1));
    await expect.poll(message, { timeout: 10_000 }).toBe('Bewegung ausgeführt und im Kassenbuch dokumentiert');
    expect([movements(), recycler.cashCents - before]).toEqual([[-1250], -1250]);
    await expect.poll(() => storage.get(KEY)).toBeNull();
    expect(screen()).toMatchObject({ movementAmount: '', level: { totalCents: before - 1250 } });
  },
);

test('what staff have to enter by hand is said, and kept until somebody reads it', async ({ service: { shop } }) => {
  const { movements } = await open(shop, 'aylin');
  await execMovement('REPLENISH', 1250);
  expect(message()).toMatch(/^Keine Berechtigung — Geld bewegt, aber NICHT dokumentiert/);
  expect([screen().movementAmount, await storage.get(KEY)]).toEqual(['12,5', null]);

  await open(shop);
  shop.failures.push({ kind: 'unreachable', path: '/cashrecycler/movement', times: 3 });
  setRecyclerScreenOpen(false);
  await execMovement('REPLENISH', 1250);
  expect(message()).toBeUndefined();
  setRecyclerScreenOpen(true);
  await finishOpenMovement();
  expect([message(), movements()]).toEqual(['Bewegung ausgeführt und im Kassenbuch dokumentiert', [1250]]);
});

test.for([
  ['was carried out', { seqNo: '01' }, [-500], /dokumentiert$/],
  ['never reached the machine', { seqNo: '02' }, [], undefined],
  ['failed at the machine', { seqNo: '03' }, [], /NICHT dokumentiert .*\(seqNo=03\)$/],
  ['belongs to another machine', { seqNo: '01', device: 'Bar' }, [], /\(seqNo=01\)$/],
] as const)('a movement that was interrupted and %s', async ([, fields, booked, told], { service: { shop } }) => {
  const { movements } = await open(shop);
  const { host, device } = screen().config ?? {};
  const movement = { kind: 'collect' as const, amountCents: 500 };
  shop.recycler.transactions.push(
    { ...movement, seqNo: '01', inserted: [], outCents: 500, status: [0, 'Finished'] },
    { ...movement, seqNo: '03', inserted: [], outCents: 0, status: [10, 'Not enough cash'] },
  );
  const left = { type: 'COLLECT', amountCents: 500, host, device, snapshotBefore: null, key: 'k', ...fields };
  await storage.set(KEY, JSON.stringify(left));
  await finishOpenMovement();
  expect(movements()).toEqual(booked);
  if (told) expect(message()).toMatch(told);
  else expect(message()).toBeUndefined();
  expect(await storage.get(KEY)).toBeNull();
});

test('the next movement waits until the cash book has an interrupted one, and stands there as the machine counted it', async ({
  service: { shop },
}) => {
  const { recycler, before, movements } = await open(shop, 'aylin');
  const { host, device } = screen().config ?? {};
  const movement = { kind: 'collect' as const, amountCents: 500, inserted: [], outCents: 500 };
  shop.recycler.transactions.push({ ...movement, seqNo: '01', status: [0, 'Finished'] });
  const left = { type: 'COLLECT', amountCents: 500, seqNo: '01', host, device, snapshotBefore: null, key: 'k' };
  await storage.set(KEY, JSON.stringify(left));
  await finishOpenMovement();
  expect(movements()).toEqual([]);
  await open(shop); // somebody takes over who may move cash
  await execMovement('COLLECT', 1002);
  expect([movements(), recycler.cashCents - before]).toEqual([[-500, -1000], -1000]);
});

test.for([
  ['gave a part of it', { status: 7, statusTxt: 'Note jam', outTotal: 20 }, /NICHT dokumentiert .*\(seqNo=\d{11}\)$/],
  ['says nothing of it', {}, /NICHT dokumentiert .*\(seqNo=\d{11}\)$/],
  [
    'gave nothing',
    { status: 10, statusTxt: 'Not enough cash', outTotal: 0 },
    /^Bewegung fehlgeschlagen: Not enough cash$/,
  ],
] as const)('a machine that %s', async ([, body, told], { service: { shop } }) => {
  const { recycler, movements } = await open(shop);
  const answer = recycler.answer.bind(recycler);
  recycler.answer = async (call) => (call.path.includes('/collect') ? { status: 200, body } : answer(call));
  await execMovement('COLLECT', 5000);
  expect(message()).toMatch(told);
  expect(movements()).toEqual([]);
});

test('only a reading that somebody waits for says that it failed', async ({ service: { shop } }) => {
  const { recycler, before } = await open(shop);
  await readRecyclerLevel(false);
  expect(screen()).toMatchObject({ level: { totalCents: before }, errorKey: '', lowChange: false });
  recycler.troubles.add('refusing');
  await readRecyclerLevel(true);
  expect(screen().errorKey).toBe('');
  await readRecyclerLevel(false);
  expect(screen()).toMatchObject({
    level: { totalCents: before },
    errorKey: 'cashrecycler_close_offline',
    reading: false,
  });
});
