import { refunds } from './refunds.ts';
import { trySeeds } from './seeds.ts';

trySeeds('refunds', [refunds]);
