import type { Shop } from '../demo/shop.ts';
import type { Till } from './till.ts';

/** What somebody has counted at the end of a shift: each time another amount, by which the books know it again. */
let lastCounted = 0;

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
  lastCounted += 1;
  while (shift().currentShift && register.useAuthStore.getState().user?.id === person)
    if (!(await shift().endShiftAndPrint(lastCounted))) await pause(2000, 20000);
  await register.useAuthStore.getState().logout();
}

/** Throws when a shift was ended twice, or when somebody works in two. */
export function checkShifts({ shifts }: Shop): void {
  const counted = shifts.flatMap(({ closingCashCents }) => closingCashCents ?? []);
  if (new Set(counted).size !== counted.length) throw new Error(`One press has ended two shifts: ${counted}`);
  const working = shifts.filter(({ endedAt }) => !endedAt).map(({ staffId }) => staffId);
  if (new Set(working).size !== working.length) throw new Error(`Somebody has two shifts: ${working}`);
}
