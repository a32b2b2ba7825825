import { trySeeds } from '../seeds.ts';
import { registerDays } from './registerDays.ts';

trySeeds('register days', [registerDays]);
