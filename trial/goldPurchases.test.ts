/*
 * Hands goldPurchases to trySeeds as the only story under this title.
 */
import { goldPurchases } from './goldPurchases.ts';
import { trySeeds } from './seeds.ts';

trySeeds('old gold is bought', [goldPurchases]);
