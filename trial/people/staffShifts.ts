import type { Shop } from '../../demo/shop.ts';
import type { Till } from '../till.ts';

/** Longer than any request is on its way: what did not answer by then has arrived or never will. */
export const PATIENCE = [61_000, 90_000] as const;

/** Somebody takes a break, or goes home and leaves the register to somebody else. */
export async function breakOrGoHome({ register, pause, world, signedIn }: Till): Promise<void> {
  const shift = register.useShiftStore.getState;
  await signedIn();
  await register.ensureShiftAfterLogin('pin');
  if (!shift().currentShift) return;
  if (world.chance(0.4) && (await shift().startBreak())) {
    await pause(60000, 600000);
    while (shift().activeBreak) {
      await signedIn();
      await shift().endBreak();
      await pause(1000, 20000);
    }
  }
  if (!world.chance(0.3)) return;
  const person = register.useAuthStore.getState().user?.id;
  // Another amount each time, by which the books know it again.
  const countedCents = world.between(1, 1e9);
  while (shift().currentShift && register.useAuthStore.getState().user?.id === person)
    if (!(await shift().endShiftAndPrint(countedCents))) await pause(...PATIENCE);
  await register.useAuthStore.getState().logout();
}

/** Throws when a shift was ended twice, or when somebody works in two. */
export function checkShifts({ shifts }: Shop): void {
  const counted = shifts.flatMap(({ closingCashCents }) => closingCashCents ?? []);
  if (new Set(counted).size !== counted.length) throw new Error(`One press has ended two shifts: ${counted}`);
  const working = shifts.filter(({ endedAt }) => !endedAt).map(({ staffId }) => staffId);
  if (new Set(working).size !== working.length) throw new Error(`Somebody has two shifts: ${working}`);
}
