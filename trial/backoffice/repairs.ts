import type { Repair } from '../../src/backoffice/repairs/repair.ts';
import { agreeing } from '../people/cashier.ts';
import { several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

/** By then whatever was sent has reached the service. */
const SURELY_ARRIVED_MS = 90_000;

/**
 * Rings are taken in, mended under warranty and handed out. Somebody presses again as long as nobody says what became of
 * it, and after a restart looks into the list first: each ring is taken in once, and goes home once.
 */
export function repairs(world: World): Story {
  let taken = 0;
  const rings = several(world, 1, 3, () => `Ring ${++taken}`);

  function enter({ register }: Till) {
    const visit = register.createRepairsVisit(() => {});
    return { visit, leave: visit.jobs.open() };
  }
  type Visit = ReturnType<typeof enter>['visit'];

  /** The ring as the service knows it, as soon as the list can be loaded; undefined while it was not taken in. */
  async function find({ pause, signedIn }: Till, { jobs }: Visit, ring: string): Promise<Repair | undefined> {
    for (;;) {
      await signedIn();
      await jobs.load();
      const { items } = jobs.list.getState();
      if (items) return items.find(({ objectLabel }) => objectLabel === ring);
      await pause(1000, 10000);
    }
  }

  async function takeIn(till: Till, visit: Visit, ring: string): Promise<void> {
    visit.openIntake();
    const piece = visit.store.getState().intake;
    const close = piece?.intake.open();
    piece?.intake.customer.type('customerName', 'Nina Baumann');
    piece?.intake.customer.type('email', 'nina.baumann@example.ch');
    piece?.type('objectLabel', ring);
    piece?.type('defect', 'Enger machen');
    while (visit.store.getState().intake) {
      await till.signedIn();
      await agreeing(till, Promise.all([piece?.intake.submit(), world.chance(0.3) && piece?.intake.submit()]));
      await till.pause(500, 20000);
    }
    close?.();
  }

  async function handOut(till: Till, visit: Visit, ring: string): Promise<void> {
    for (;;) {
      const repair = await find(till, visit, ring);
      if (!repair || repair.status === 'PICKED_UP') return;
      const press = () =>
        repair.status === 'ACCEPTED' ? visit.changeStatus(repair, 'READY') : visit.askToCloseUnpaid(repair);
      await agreeing(till, Promise.all([press(), world.chance(0.3) && press()]));
      await till.pause(500, 20000);
    }
  }

  return {
    async live(till) {
      await till.pause(SURELY_ARRIVED_MS, 2 * SURELY_ARRIVED_MS);
      const { visit, leave } = enter(till);
      for (const ring of rings) {
        if (!(await find(till, visit, ring))) await takeIn(till, visit, ring);
        await handOut(till, visit, ring);
      }
      leave();
    },

    check({ shop }) {
      for (const ring of rings) {
        const known = shop.repairs.filter(({ objectLabel }) => objectLabel === ring);
        const ways = known.map(({ statusLog }) => statusLog.map(({ status }) => status).join(' '));
        if (ways.join() !== 'ACCEPTED READY PICKED_UP') throw new Error(`${ring}: ${ways.join(', and ')}`);
      }
    },
  };
}
