import { trySeeds } from '../seeds.ts';
import { wholeSales } from './wholeSales.ts';

trySeeds('whole sales', [wholeSales], {
  342234563: 'a ticket payment was sent again before the disk knew of it, and then looked unbooked',
});
