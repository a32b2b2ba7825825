import { trySeeds } from '../seeds.ts';
import { sharedTable } from './sharedTable.ts';

trySeeds('two waiters at one table', [sharedTable], {}, 200);
