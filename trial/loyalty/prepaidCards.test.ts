import { trySeeds } from '../seeds.ts';
import { prepaidCards } from './prepaidCards.ts';

trySeeds('prepaid cards', [prepaidCards]);
