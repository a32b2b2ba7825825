import { trySeeds } from '../seeds.ts';
import { deposits } from './deposits.ts';

trySeeds('deposits for special orders', [deposits]);
