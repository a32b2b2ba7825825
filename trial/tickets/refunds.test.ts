import { trySeeds } from '../seeds.ts';
import { refunds } from './refunds.ts';

trySeeds('refunds', [refunds], {
  21: 'a booking that was sent again by somebody signed out was taken for refused, with the code of its gift card',
  244949936: 'a refusal of the second try let the register forget that the first one may have moved money',
});
