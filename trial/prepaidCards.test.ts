import { prepaidCards } from './prepaidCards.ts';
import { trySeeds } from './seeds.ts';

trySeeds('prepaid cards', [prepaidCards]);
