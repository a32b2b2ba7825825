/*
 * Gives trySeeds the bookedServices story alone, titled as paid appointments.
 */
import { bookedServices } from './bookedServices.ts';
import { trySeeds } from './seeds.ts';

trySeeds('appointments that are paid', [bookedServices]);
