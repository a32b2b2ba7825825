import { serviceNow } from '../../service/serviceClock.ts';

/**
 * The time of everything that promotions decide, in epoch milliseconds: that of the service, since a happy hour begins at
 * all registers together. Replacing `now` moves it for all readers.
 */
export const promotionClock = { now: (): number => serviceNow() };
