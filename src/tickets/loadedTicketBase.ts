import type { OrderRecord } from '../orders/orderRecord.ts';

/**
 * Will remember a loaded ticket, to notice when another device changes it. Until then no ticket has a base to be
 * compared with, and a check of it can only answer that it does not know.
 */
export function rememberLoadedTicketBase(_ticket: OrderRecord): void {}
