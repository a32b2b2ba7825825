import { trySeeds } from '../seeds.ts';
import { splitBills } from './splitBills.ts';

trySeeds('bills that guests split', [splitBills]);
