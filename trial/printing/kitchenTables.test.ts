import { trySeeds } from '../seeds.ts';
import { printingForOthers, sharedKitchen } from './kitchenTables.ts';

trySeeds('two registers share the printers of the kitchen', [sharedKitchen], {}, 50, [0, 1]);
trySeeds('one register prints for all who order', [printingForOthers], {}, 50, [0, 1]);
