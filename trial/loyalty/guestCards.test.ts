import { trySeeds } from '../seeds.ts';
import { guestCards } from './guestCards.ts';

trySeeds('guest cards', [guestCards]);
