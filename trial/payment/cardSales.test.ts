import { trySeeds } from '../seeds.ts';
import { cardSales } from './cardSales.ts';

trySeeds('sales by card', [cardSales]);
