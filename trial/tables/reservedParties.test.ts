import { trySeeds } from '../seeds.ts';
import { reservedParties } from './reservedParties.ts';

trySeeds('parties that paid a deposit', [reservedParties]);
