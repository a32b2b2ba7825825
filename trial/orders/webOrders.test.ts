import { trySeeds } from '../seeds.ts';
import { webOrders } from './webOrders.ts';

trySeeds('web orders', [webOrders]);
