import { machineSales } from './machineSales.ts';
import { trySeeds } from './seeds.ts';

trySeeds('sales at the cash recycler', [machineSales]);
