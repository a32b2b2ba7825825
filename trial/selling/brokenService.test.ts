import { trySeeds } from '../seeds.ts';
import { brokenService } from './brokenService.ts';

trySeeds('sales while the service is broken', [brokenService], {}, 20);
