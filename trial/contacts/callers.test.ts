/*
 * Puts the callers story of the contacts folder through trySeeds alone.
 */
import { trySeeds } from '../seeds.ts';
import { callers } from './callers.ts';

trySeeds('callers', [callers]);
