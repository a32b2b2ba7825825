import { trySeeds } from '../seeds.ts';
import { cardDrivers } from './cardDrivers.ts';
import { cardSales } from './cardSales.ts';

const onceFailed = { 54532444: 'a sale was given up as not booked, though a fault had come after its booking' };

for (const [name, driver] of Object.entries(cardDrivers))
  trySeeds(`sales by card, ${name}`, [cardSales(driver)], onceFailed, 25);
