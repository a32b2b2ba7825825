import { ownerMenu } from './ownerMenu.ts';
import { trySeeds } from './seeds.ts';

trySeeds('owner menu', [ownerMenu]);
