import { afterEach, beforeEach, expect } from 'vitest';
import { worldlineModule } from '../../../demo/terminals/makersTerminals.ts';
import { test } from '../../../fixtures/shop.ts';
import { worldlineTim } from '../../platform/modules/worldlineTim.ts';
import { createTimTest } from './timTestSteps.ts';

const lastLine = ({ store }: ReturnType<typeof createTimTest>) => store.getState().log.at(-1);

beforeEach(() => worldlineTim.register(undefined));
afterEach(() => worldlineTim.register(undefined));

test('a charge can be undone by its reference, and cancelled while it runs', async ({ service: { shop } }) => {
  const { worldline } = shop.terminals;
  const kit = worldlineModule(worldline);
  worldlineTim.register(
    Object.fromEntries(
      Object.entries(kit).map(([name, run]) => [name, async (...values: never[]) => run(...values)]),
    ) as never,
  );
  const console = createTimTest('com.example');
  await console.reversal();
  expect(lastLine(console)).toBe('❌ Reversal: kein sixTrxRefNum — erst Purchase/Credit ausführen.');
  console.store.setState({ amount: '2,50', tip: '0.5' });
  worldline.reader.guests.push({ card: 'visa' }, { card: 'visa' });
  await console.purchase();
  expect(lastLine(console)).toMatch(
    /^✅ Purchase: approved=true, committed=true, amountMinorUnits=250, .*Kundenbeleg/s,
  );
  await console.reversal();
  expect(worldline.reader.book.map(({ kind, amountCents }) => [kind, amountCents])).toEqual([
    ['charge', 250],
    ['credit', 250],
  ]);

  const running = console.purchase();
  await console.credit();
  await console.status();
  expect(lastLine(console)).toContain('busy=true');
  await console.cancel();
  await running;
  expect(lastLine(console)).toBe('✅ Purchase: approved=false');
});

test('without the maker’s module each step says so', async ({ service: _ }) => {
  const console = createTimTest('com.example');
  await console.login();
  expect(lastLine(console)).toBe('❌ Login: WorldlineTimModule native bridge not available');
  await console.printReceipt();
  expect(lastLine(console)).toMatch(/kein Beleg/);
});
