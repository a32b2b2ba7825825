import { trySeeds } from '../seeds.ts';
import { wholeSales } from './wholeSales.ts';

trySeeds('whole sales', [wholeSales], {
  342234563: 'a ticket payment was sent again before the disk knew of it, and then looked unbooked',
  434796903: 'a queued payment was sent while a full disk could not note it, and then looked unbooked',
});
