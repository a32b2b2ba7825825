import { trySeeds } from '../seeds.ts';
import { kitchenCourses } from './kitchenCourses.ts';

trySeeds('courses are called, paid apart and taken to other tables', [kitchenCourses], {
  875436027: 'what was due of a part that was paid apart counted as gone, since its line had another id there',
  933687685: 'a call that never arrived had a course cooked again that another register had called',
  879699050: 'what a power cut had kept from the kitchen moved to another table, and was never made',
  809441009: 'dishes that were ordered again after a lost save were taken for those of others',
  833833859: 'a dish that was due on its ticket was taken for one of others, since its payment was still unsent',
});
