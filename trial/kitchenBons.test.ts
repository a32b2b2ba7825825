/*
 * Hands kitchenBons to trySeeds, with no other story beside it.
 */
import { kitchenBons } from './kitchenBons.ts';
import { trySeeds } from './seeds.ts';

trySeeds('kitchen bons', [kitchenBons]);
