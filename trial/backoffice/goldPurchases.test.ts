/*
 * Runs the goldPurchases story through trySeeds, with no other story beside it.
 */
import { trySeeds } from '../seeds.ts';
import { goldPurchases } from './goldPurchases.ts';

trySeeds('old gold is bought', [goldPurchases]);
