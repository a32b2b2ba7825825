import { trySeeds } from '../seeds.ts';
import { ownerMenu } from './ownerMenu.ts';

trySeeds('owner menu', [ownerMenu]);
