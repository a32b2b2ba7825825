import { trySeeds } from '../seeds.ts';
import type { Plot } from '../trial.ts';
import { guestBalances, LUCA } from './guestBalances.ts';
import { prepaidCards } from './prepaidCards.ts';

/** Meanwhile guests pay with their cards at the second register. Anneliese's money is all needed for her payouts. */
const mealsBeside: Plot = (world) => {
  const { live, ...story } = prepaidCards(world, LUCA);
  return { ...story, live: async () => {}, liveBeside: live };
};

trySeeds('guest balances', [guestBalances, mealsBeside], {
  185404169: 'a card was debited that a host which was away had not noted, and the guest paid again',
});
