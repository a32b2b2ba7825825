import { trySeeds } from '../seeds.ts';
import { registerDays } from './registerDays.ts';

trySeeds('register days', [registerDays], {
  3360: 'a restart with another clock, while the close is on its way',
});
