import { expect } from 'vitest';
import { chooseHabits, HABITS, type Habits } from '../demo/requests/habits.ts';
import { randomFrom } from './register/world.ts';

/** The register still relies on today's value of these. */
const LEANED_ON: (keyof Habits)[] = ['heldCourses', 'namesDevice', 'namesSplitTicket', 'tellsOfSales', 'movedOrder'];

/** The kitchen's record of what was printed still goes by the ids of lines. */
const isOfKitchen = (): boolean => !!expect.getState().testPath?.includes('/trial/printing/');

/** How the service behaves in a seed's story. Drawn apart from its chance: with other habits it is still the same day. */
export function habitsFor(seed: number): Habits {
  const random = randomFrom(seed);
  return chooseHabits((values, name) => {
    const drawn = values[Math.floor(random() * values.length)];
    return LEANED_ON.includes(name) || (name === 'lineIds' && isOfKitchen()) ? values[0] : drawn;
  });
}

/** Those that are not as in the tests. */
export const unusual = (habits: Habits): string =>
  Object.entries(habits)
    .filter(([name, value]) => value !== HABITS[name as keyof Habits][0])
    .map(([name, value]) => `${name} ${value}`)
    .join(', ');
