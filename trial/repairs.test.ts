import { repairs } from './repairs.ts';
import { trySeeds } from './seeds.ts';

trySeeds('repairs', [repairs]);
