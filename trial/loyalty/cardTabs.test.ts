import { trySeeds } from '../seeds.ts';
import { cardTabs } from './cardTabs.ts';

trySeeds('card tabs', [cardTabs]);
