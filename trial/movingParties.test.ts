import { movingParties } from './movingParties.ts';
import { trySeeds } from './seeds.ts';

trySeeds('parties that move from table to table', [movingParties]);
