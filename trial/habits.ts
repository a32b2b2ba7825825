import { chooseHabits, HABITS, type Habits } from '../demo/requests/habits.ts';
import { randomFrom } from './register/world.ts';

/** How the service behaves in a seed's story. Drawn apart from its chance: with other habits it is still the same day. */
export function habitsFor(seed: number): Habits {
  const random = randomFrom(seed);
  return chooseHabits((values) => values[Math.floor(random() * values.length)]);
}

/** Those that are not as in the tests. */
export const unusual = (habits: Habits): string =>
  Object.entries(habits)
    .filter(([name, value]) => value !== HABITS[name as keyof Habits][0])
    .map(([name, value]) => `${name} ${value}`)
    .join(', ');
