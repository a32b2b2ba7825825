import { trySeeds } from './seeds.ts';
import { wholeSales } from './wholeSales.ts';

trySeeds('whole sales', [wholeSales]);
