import { reservedParties } from './reservedParties.ts';
import { trySeeds } from './seeds.ts';

trySeeds('parties that paid a deposit', [reservedParties]);
