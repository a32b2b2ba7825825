/*
 * Runs counterSales and printLogs together, as two stories in one trial.
 */
import { counterSales } from './counterSales.ts';
import { printLogs } from './printLogs.ts';
import { trySeeds } from './seeds.ts';

trySeeds('sales at the counter', [counterSales, printLogs]);
