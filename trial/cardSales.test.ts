/*
 * Has trySeeds run cardSales as a single story, without companions.
 */
import { cardSales } from './cardSales.ts';
import { trySeeds } from './seeds.ts';

trySeeds('sales by card', [cardSales]);
