import { trySeeds } from '../seeds.ts';
import { movingParties } from './movingParties.ts';

trySeeds('parties that move from table to table', [movingParties]);
