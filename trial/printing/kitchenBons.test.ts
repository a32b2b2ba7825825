import { trySeeds } from '../seeds.ts';
import { kitchenBons } from './kitchenBons.ts';

trySeeds('kitchen bons', [kitchenBons], {
  387347220: 'the power went while staff were asked about a bon that had not come out, and nobody asked again',
  262296643: 'the host died while a silent printer had a bon, which went to it once more on another way',
});
