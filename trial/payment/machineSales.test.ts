import { trySeeds } from '../seeds.ts';
import { machineSales } from './machineSales.ts';

trySeeds('sales at the cash recycler', [machineSales], {
  137708356: 'after a fault nothing on the disk told that the cash was in a sale, and it was also listed as open',
  910199678: 'the machine took cash that a disk out of reach knew nothing of, and the guest paid again',
});
