import type { Stop } from '../../platform/clock.ts';

/** Fetches the codes of gift cards that were paid without getting one; the answer ends it. None are sold yet. */
export const startPendingGiftCardWatch = (): Stop => () => {};
