import { trySeeds } from '../seeds.ts';
import { registerDays } from '../shifts/registerDays.ts';
import { refunds } from '../tickets/refunds.ts';
import { gateway } from './gateway.ts';
import { wholeSales } from './wholeSales.ts';

trySeeds('sales while somebody answers for the service', [wholeSales, gateway]);
trySeeds('refunds while somebody answers for the service', [refunds, gateway]);
trySeeds('days closed while somebody answers for the service', [registerDays, gateway], {
  151170048: 'a shift that had ended behind a fault ended the next one at another register',
});
