import { trySeeds } from '../seeds.ts';
import { sameDishesAtBoth, sameDishesForOthers } from './sameDishes.ts';

trySeeds('the same dishes at two registers that share a kitchen', [sameDishesAtBoth]);
trySeeds('the same dishes, and one register prints for all', [sameDishesForOthers]);
