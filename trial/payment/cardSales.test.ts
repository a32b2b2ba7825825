import { trySeeds } from '../seeds.ts';
import { cardDrivers } from './cardDrivers.ts';
import { cardSales } from './cardSales.ts';

for (const [name, driver] of Object.entries(cardDrivers))
  trySeeds(`sales by card, ${name}`, [cardSales(driver)], {}, 25);
