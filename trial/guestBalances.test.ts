/*
 * Hands guestBalances to trySeeds, with no other story beside it.
 */
import { guestBalances } from './guestBalances.ts';
import { trySeeds } from './seeds.ts';

trySeeds('guest balances', [guestBalances]);
