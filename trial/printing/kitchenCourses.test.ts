import { trySeeds } from '../seeds.ts';
import { kitchenCourses } from './kitchenCourses.ts';

trySeeds('courses are called, paid apart and taken to other tables', [kitchenCourses], {}, 50, [0, 1]);
