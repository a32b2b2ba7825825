import { trySeeds } from '../seeds.ts';
import { bookedServices } from './bookedServices.ts';

trySeeds('appointments that are paid', [bookedServices]);
