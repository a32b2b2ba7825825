import { trySeeds } from '../seeds.ts';
import { countedDishes } from '../tickets/countedDishes.ts';
import { countedInKitchen } from './countedInKitchen.ts';

trySeeds('the kitchen of a table at which all have the same', [countedDishes, countedInKitchen]);
