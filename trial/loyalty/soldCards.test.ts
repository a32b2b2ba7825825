import { trySeeds } from '../seeds.ts';
import { soldCards } from './soldCards.ts';

trySeeds('sold cards', [soldCards]);
