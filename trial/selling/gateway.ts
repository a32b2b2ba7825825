import type { World } from '../register/world.ts';
import type { Story } from '../trial.ts';

/**
 * For a while something between the register and the service answers everything in its place: a word, nothing, or half of
 * what the service said. Staff go on as ever.
 */
export function gateway(world: World): Story {
  let times = 0;
  return {
    // While the disk is full, a sale is only safe when the service answers.
    needsRoom: true,
    async live({ network, signedIn, pause }) {
      network.isAnsweredFor = false; // or nobody could sign in after a restart
      await signedIn();
      for (; times < 3; times += 1) {
        await pause(1000, 300_000);
        world.note('somebody answers for the service');
        network.isAnsweredFor = true;
        await pause(10_000, 600_000);
        network.isAnsweredFor = false;
        world.note('the service answers again');
      }
    },
    check() {},
  };
}
