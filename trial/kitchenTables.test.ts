/*
 * Tries both ways of sharing kitchen printers, each with its own title.
 */
import { printingForOthers, sharedKitchen } from './kitchenTables.ts';
import { trySeeds } from './seeds.ts';

trySeeds('two registers share the printers of the kitchen', [sharedKitchen]);
trySeeds('one register prints for all who order', [printingForOthers]);
