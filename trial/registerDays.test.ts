import { registerDays } from './registerDays.ts';
import { trySeeds } from './seeds.ts';

trySeeds('register days', [registerDays]);
