import { ownerSettings } from './ownerSettings.ts';
import { trySeeds } from './seeds.ts';

trySeeds('owner settings', [ownerSettings]);
