/*
 * Passes supplierReturns to trySeeds, which gets this single story to run.
 */
import { trySeeds } from '../seeds.ts';
import { supplierReturns } from './supplierReturns.ts';

trySeeds('supplier returns', [supplierReturns]);
