import { printLogs } from '../printing/printLogs.ts';
import { trySeeds } from '../seeds.ts';
import { counterSales } from './counterSales.ts';

trySeeds('sales at the counter', [counterSales, printLogs]);
