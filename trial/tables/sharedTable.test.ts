import { trySeeds } from '../seeds.ts';
import { sharedTable } from './sharedTable.ts';

trySeeds(
  'two waiters at one table',
  [sharedTable],
  {
    979254575: 'that the second try of a new ticket was refused let the register forget that the first had opened it',
  },
  200,
);
