import { trySeeds } from '../seeds.ts';
import { kitchenBons } from './kitchenBons.ts';

trySeeds('kitchen bons', [kitchenBons], {}, 50, [0, 1]);
