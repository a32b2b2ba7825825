import { trySeeds } from '../seeds.ts';
import { soldCards } from './soldCards.ts';

trySeeds('sold cards', [soldCards], {
  373964609: 'who had waited for a service that is away waited for it again, for his new card',
});
