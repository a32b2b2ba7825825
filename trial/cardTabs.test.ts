/*
 * Lets trySeeds run the cardTabs story with no second one.
 */
import { cardTabs } from './cardTabs.ts';
import { trySeeds } from './seeds.ts';

trySeeds('card tabs', [cardTabs]);
