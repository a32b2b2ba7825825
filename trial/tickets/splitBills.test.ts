import { trySeeds } from '../seeds.ts';
import { splitBills } from './splitBills.ts';

trySeeds('bills that guests split', [splitBills], {
  432802744: 'a queued payment was sent while a full disk could not note it, and then looked unbooked',
});
