import { afterEach, expect } from 'vitest';
import { signIn, until } from '../../fixtures/checkout.ts';
import { holdTimers } from '../../fixtures/heldTimers.ts';
import { test } from '../../fixtures/shop.ts';
import { setClock } from '../platform/clock.ts';
import { usePrinterStore } from './printerStore.ts';
import { keepPrintersCurrent } from './printerUpkeep.ts';

afterEach(() => setClock());

test('what a printer prints is set at another register, and holds here a minute later', async ({
  service: { shop },
}) => {
  await signIn(shop);
  const timers = holdTimers();
  const stop = keepPrintersCurrent();
  const kitchen = () => usePrinterStore.getState().printers.find(({ id }) => id === 'printer-kueche');
  await until(() => expect(kitchen()?.categoryIds).toContain('warme-kueche'));
  const theirs = shop.printers.find(({ id }) => id === 'printer-kueche');
  if (theirs) Object.assign(theirs, { categoryIds: ['backwaren'] });
  for (const timer of [...timers]) if (timer.ms === 60_000) timer.run();
  await until(() => expect(kitchen()?.categoryIds).toEqual(['backwaren']));
  stop();
});
