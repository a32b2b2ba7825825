/*
 * Hands the deposits story to trySeeds, titled for special orders.
 */
import { deposits } from './deposits.ts';
import { trySeeds } from './seeds.ts';

trySeeds('deposits for special orders', [deposits]);
