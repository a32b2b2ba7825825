import { trySeeds } from '../seeds.ts';
import { kitchenCourses } from './kitchenCourses.ts';

trySeeds('courses are called, paid apart and taken to other tables', [kitchenCourses], {
  332453380: 'the ticket of a part could not be read when that was paid elsewhere, and its course was never made',
  875436027: 'what was due of a part that was paid apart counted as gone, since its line had another id there',
  933687685: 'a call that never arrived had a course cooked again that another register had called',
  879699050: 'what a power cut had kept from the kitchen moved to another table, and was never made',
  809441009: 'dishes that were ordered again after a lost save were taken for those of others',
  20: 'the register that prints cooked a dish again at the table that guests had taken it to unheard',
  500940319: 'a course that another register had called came out again after a power cut, without a word of it',
  129220591: 'after a power cut a course that another register had called brought the dishes of others once more',
  917195815: 'a dish counted as printed because of a sale that had never reached the service',
  500940465: 'a bon that a payment had set free was forgotten, since its ticket had been read a moment earlier',
  833833859: 'a dish that was due on its ticket was taken for one of others, since its payment was still unsent',
  616759607: 'a bon came out that a host which was away had not noted, and after a power cut once more',
});
