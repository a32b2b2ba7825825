import { trySeeds } from '../seeds.ts';
import { bakeryHour } from './bakeryHour.ts';

trySeeds('an hour in a bakery', [bakeryHour], {}, 2);
