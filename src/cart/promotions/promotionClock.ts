import { now } from '../../platform/clock.ts';

/** The time of everything that promotions decide, in epoch milliseconds. Replacing `now` moves it for all readers. */
export const promotionClock = { now: (): number => now() };
