/*
 * Puts the callers story from this folder through trySeeds by itself.
 */
import { callers } from './callers.ts';
import { trySeeds } from './seeds.ts';

trySeeds('callers', [callers]);
