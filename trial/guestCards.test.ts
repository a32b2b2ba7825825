/*
 * Hands guestCards to trySeeds, with no other story beside it.
 */
import { guestCards } from './guestCards.ts';
import { trySeeds } from './seeds.ts';

trySeeds('guest cards', [guestCards]);
