/*
 * Runs the repairs story through trySeeds as the only one in its list.
 */
import { trySeeds } from '../seeds.ts';
import { repairs } from './repairs.ts';

trySeeds('repairs', [repairs]);
