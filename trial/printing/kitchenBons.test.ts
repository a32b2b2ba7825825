import { trySeeds } from '../seeds.ts';
import { kitchenBons } from './kitchenBons.ts';

trySeeds('kitchen bons', [kitchenBons], {
  387347220: 'the power went while staff were asked about a bon that had not come out, and nobody asked again',
});
