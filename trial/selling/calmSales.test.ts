import { trySeeds } from '../seeds.ts';
import { calmSales } from './calmSales.ts';

trySeeds('ordinary sales', [calmSales]);
