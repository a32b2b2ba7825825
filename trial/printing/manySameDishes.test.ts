import { trySeeds } from '../seeds.ts';
import { countedDishes } from '../tickets/countedDishes.ts';
import { countedInKitchen } from './countedInKitchen.ts';
import { sameDishesAtBoth, sameDishesForOthers } from './sameDishes.ts';

trySeeds('the same dishes at two registers that share a kitchen', [sameDishesAtBoth], {}, 50, [0, 1]);
trySeeds('the same dishes, and one register prints for all', [sameDishesForOthers], {}, 50, [0, 1]);
trySeeds(
  'the same dishes at one table, and several people serve it',
  [countedDishes, countedInKitchen],
  {},
  50,
  [0, 1],
);
