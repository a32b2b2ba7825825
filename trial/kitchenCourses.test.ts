/*
 * Hands kitchenCourses to trySeeds as the only story under this title.
 */
import { kitchenCourses } from './kitchenCourses.ts';
import { trySeeds } from './seeds.ts';

trySeeds('courses are called, paid apart and taken to other tables', [kitchenCourses]);
