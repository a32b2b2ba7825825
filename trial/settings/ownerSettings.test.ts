import { trySeeds } from '../seeds.ts';
import { ownerSettings } from './ownerSettings.ts';

trySeeds('owner settings', [ownerSettings]);
