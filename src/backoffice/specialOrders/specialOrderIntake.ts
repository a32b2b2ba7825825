import { createStore } from 'zustand';
import { formatFrancs, typedAmountCents } from '../../money.ts';
import type { Stop } from '../../platform/clock.ts';
import { createJobIntake } from '../jobs/intake/jobIntake.ts';
import { createReservedProduct } from './reservedProduct.ts';
import type { SpecialOrder } from './specialOrder.ts';
import { printSpecial } from './specialOrderSteps.ts';
import type { SpecialOrdersVisit } from './specialOrdersVisit.ts';

interface Ordered {
  description: string;
  /** The agreed price in francs. */
  target: string;
  notes: string;
}

/** One opening of the form in which a special order is taken in. Only jewellers keep back what lies in the showcase. */
export function createSpecialOrderIntake(visit: SpecialOrdersVisit, isJewelry: boolean, onClose: () => void) {
  const store = createStore<Ordered>(() => ({ description: '', target: '', notes: '' }));
  const { getState, setState } = store;
  /** Of the piece that was chosen last: it describes no other one. */
  let broughtName = '';
  const reserved = createReservedProduct(({ name }, cents) => {
    const { description } = getState();
    const isTyped = description.trim() && description !== broughtName;
    setState({ description: isTyped ? description : name, target: formatFrancs(cents) });
    broughtName = name;
  });
  const intake = createJobIntake<SpecialOrder>({
    visit,
    missing: () => (getState().description.trim() ? [] : ['so_description']),
    body: () => {
      const { description, target, notes } = getState();
      return {
        description: description.trim(),
        targetCents: typedAmountCents(target) || undefined,
        notes: notes.trim() || undefined,
        ...(isJewelry && reserved.body()),
      };
    },
    print: printSpecial,
    onClose,
  });
  return {
    ...intake,
    ordered: store,
    reserved: isJewelry ? reserved : null,
    type: (fields: Partial<Ordered>): void => setState(fields),
    open: (): Stop => {
      const stops = [intake.open(), reserved.open()];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
