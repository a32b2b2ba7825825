import { trySeeds } from '../seeds.ts';
import { twoRegisters } from './twoRegisters.ts';

trySeeds('two registers of one shop', [twoRegisters]);
