/**
 * The seeded trial: the register's real core, with its time, network and disk played. A seed tells one story of a bad
 * day: at every moment the register may die, the line may be cut, an answer may come late, twice or never. In the end
 * the shop's books are compared with what people at the till believe.
 *
 * A room that handles money or paper adds a file with a `Story` and beside it a test that calls `trySeeds` with it,
 * perhaps together with stories of others. A story says what people do at the till (`live`), in each life of the
 * register from its start on, and what must hold in the end (`check`). What it remembers from one life to the next is
 * what people remember; all else it has to find in the register. A facility that the register needs of its device is
 * played in `device.ts`.
 *
 * `npm run trial` plays new seeds.
 */
import { openShop } from '../demo/firstDay.ts';
import type { startDemoService } from '../demo/service.ts';
import { createShop } from '../demo/shop.ts';
import { sendRefusedAgain } from './cashier.ts';
import { createDevice } from './device.ts';
import type { Register } from './freshRegister.ts';
import { createLife } from './life.ts';
import { createNetwork } from './network.ts';
import { startRegister } from './shell.ts';
import type { Till } from './till.ts';
import type { World } from './world.ts';

export interface Story {
  /** Left in the middle when the register dies, and begun again with the next one. */
  live(till: Till): Promise<void>;
  /** Throws when something is not as it must be, now that all is quiet and everything was sent. */
  check(till: Till): Promise<void> | void;
}

const MOST_MOMENTS = 50_000;

/** Begins a story, anew for each seed. */
export type Plot = (world: World) => Story;

/** Plays one seed in a shop that is emptied for it. Throws when the books are wrong in the end. */
export async function playTrial(
  { app, events, shop }: Awaited<ReturnType<typeof startDemoService>>,
  plots: Plot[],
  world: World,
  switchOn: () => Register,
): Promise<void> {
  Object.assign(shop, createShop({ events, now: world.now, random: world.random, sleep: async () => {} }));
  openShop(shop);
  const device = createDevice(world);
  const { host } = device;
  device.disk.set('pos_locationId', 'sonnegg');
  const network = createNetwork(world, host, async ({ method, path, headers, body }) => {
    const answer = await app.inject({ method: method as 'POST', url: path, headers, payload: body });
    return { status: answer.statusCode, body: answer.body };
  });

  // Some days are worse than others, each in its own way.
  const mishaps = world.between(0, 4) / 10;
  network.mishaps = mishaps;
  device.failures = world.chance(0.3) ? 0.05 : 0;
  const deaths = world.between(0, 3) / 100;
  const cuts = world.between(0, 3) / 100;
  const hostDeaths = world.chance(0.5) ? 0.01 : 0;
  const fillings = world.chance(0.3) ? 0.01 : 0;
  const stories = plots.map((plot) => plot(world));

  const fillDisk = (isFull: boolean) => {
    world.note(isFull ? 'the disk is full' : 'the disk has room');
    device.isFull = isFull;
    network.mishaps = isFull ? 0 : mishaps;
  };

  const surroundings = { world, shop, device, network };
  const begin = () => {
    const life = createLife(world);
    const register = switchOn();
    const signedIn = startRegister(register, surroundings, life);
    const till = {
      world,
      shop,
      disk: device.disk,
      printers: device.printers,
      host,
      network,
      vouchedFor: (words: string) =>
        device.timesHeld(words) - network.refused.filter((body) => body.includes(words)).length,
      signedIn,
      register,
      pause: (least: number, most: number) =>
        new Promise<void>((resolve) => void life.after(world.between(least, most), resolve)),
    };
    return { life, till };
  };

  let moments = 0;
  for (let day = true; day; ) {
    const { life, till } = begin();
    world.onMoment = () => {
      moments += 1;
      if (moments > MOST_MOMENTS) throw new Error('The day does not end.');
      if (!network.cut && !host.isAway && world.chance(device.isFull ? 0.02 : fillings)) fillDisk(!device.isFull);
      // Then a sale is only safe while the service answers, as staff are told. Nothing else goes wrong with it.
      if (device.isFull) return;
      // Even the worst day calms down, or a register that dies at every start would never sell anything.
      if (moments < MOST_MOMENTS / 2 && world.chance(deaths)) {
        world.note('the register dies');
        life.end();
      }
      if (world.chance(network.cut ? 0.05 : cuts)) {
        network.cut = !network.cut;
        world.note(network.cut ? 'the line is cut' : 'the line is back');
        network.troubles += 1;
        network.onChange();
      }
      if (host.isAway ? world.chance(0.1) : world.chance(hostDeaths)) {
        world.note(host.isAway ? 'the host is back' : 'the host dies');
        network.troubles += 1;
        if (host.isAway) host.comeBack();
        else host.isAway = true;
      }
    };
    const done = Promise.all(stories.map((story) => story.live(till)));
    day = await world.until(Promise.race([done.then(() => false), life.ended.then(() => true)]));
    world.onMoment = () => {};
    life.end();
    // Somebody starts it again at once, or after the lunch break.
    const off = world.chance(0.7) ? world.between(2000, 60000) : world.between(60000, 5400000);
    await world.until(new Promise<void>((resolve) => void world.after(off, resolve)));
  }

  // The evening: everything works again, and one more start finds only what is on the disk.
  Object.assign(network, { mishaps: 0, cut: false });
  Object.assign(device, { failures: 0, isFull: false });
  host.comeBack();
  const { till } = begin();
  const { useOfflineQueueStore } = till.register;
  const { load } = useOfflineQueueStore.getState();
  await world.until(load());
  Object.assign(shop.lock, { locked: false, lockReason: null });
  for (let minutes = 0; ; minutes += 1) {
    const { queue, failed } = useOfflineQueueStore.getState();
    if (!queue.length && !failed.length) break;
    // No story does anything that the service would refuse once the register is open again.
    if (minutes > 30) throw new Error(`Not sent: ${JSON.stringify([...queue, ...failed])}`);
    await world.until(sendRefusedAgain(till));
    await world.until(till.pause(60000, 60000));
  }
  for (const story of stories) await story.check(till);
}
