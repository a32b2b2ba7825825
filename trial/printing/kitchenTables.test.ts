import { trySeeds } from '../seeds.ts';
import { printingForOthers, sharedKitchen } from './kitchenTables.ts';

trySeeds('two registers share the printers of the kitchen', [sharedKitchen], {
  702897804: 'a bon that failed was forgotten, since an offer to print it had begun before',
  876743271: 'what a waiting save had yet to bring to its ticket was taken for moved, and never made',
  473335373: 'the service had failed at a save so often that staff had to send it, and nobody did',
});
trySeeds('one register prints for all who order', [printingForOthers], {
  480868674: 'what was heard of a ticket before more was ordered there took back what had been printed of it since',
});
