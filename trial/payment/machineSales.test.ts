import { trySeeds } from '../seeds.ts';
import { machineSales } from './machineSales.ts';

trySeeds('sales at the cash recycler', [machineSales]);
