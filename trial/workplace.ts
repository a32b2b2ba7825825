import type { Shop } from '../demo/shop.ts';
import { sendRefusedAgain } from './people/cashier.ts';
import { createDevice } from './register/device.ts';
import { createEventLine } from './register/events.ts';
import type { Register } from './register/freshRegister.ts';
import { createLife } from './register/life.ts';
import { createNetwork, type Serve } from './register/network.ts';
import type { Printers } from './register/printers.ts';
import { startRegister } from './register/shell.ts';
import type { World } from './register/world.ts';
import type { Till } from './till.ts';

interface Surroundings {
  world: World;
  shop: Shop;
  serve: Serve;
  switchOn: () => Register;
  /** Its disk may be full for a while. */
  diskFills: boolean;
  /** Its clock may be hours off, and another time at each start. */
  clocksAreOff: boolean;
  /** Nothing breaks at it: the trouble comes from people. */
  isCalm: boolean;
  /** Where food and drinks are made: all registers of the shop print there. */
  kitchen: Omit<Printers, 'till'>;
  setUp: (till: Till, number: number) => void;
}

/** Where a register stands, with its device and its line to the shop. Both outlive the register. */
export interface Workplace {
  /** One day of work, begun again in each life of the register until it is done. */
  work(live: (till: Till) => Promise<unknown>): Promise<void>;
  /** An event of the shop. */
  hear(event: string, sent: string): void;
  /** What may break at each moment. */
  onMoment(): void;
  /** In the evening everything works again, and one more start finds only what is on the disk and sends it. */
  closeDay(): Promise<Till>;
}

const MOST_MOMENTS = 50_000;

/** Each has a number of its own. */
export function createWorkplace(
  { world, shop, serve, switchOn, diskFills, clocksAreOff, isCalm, kitchen, setUp }: Surroundings,
  number: number,
): Workplace {
  const device = createDevice(world, () => shop.terminals, kitchen);
  const { host } = device;
  device.disk.set('pos_locationId', 'sonnegg');
  const network = createNetwork(world, host, serve, `http://shop-${number}`);
  const events = createEventLine(world, network, host);

  // Some days are worse than others, each in its own way.
  const mishaps = isCalm ? 0 : world.between(0, 4) / 10;
  network.mishaps = mishaps;
  device.failures = world.chance(0.3) && !isCalm ? 0.05 : 0;
  const deaths = isCalm ? 0 : world.between(0, 3) / 100;
  const cuts = isCalm ? 0 : world.between(0, 3) / 100;
  const hostDeaths = !isCalm && world.chance(0.5) ? 0.01 : 0;
  const fillings = world.chance(0.3) && diskFills ? 0.01 : 0;

  const fillDisk = (isFull: boolean) => {
    world.note(`disk ${number} ${isFull ? 'is full' : 'has room'}`);
    device.isFull = isFull;
    network.mishaps = isFull ? 0 : mishaps;
  };

  const begin = () => {
    const life = createLife(world);
    const register = switchOn();
    const clockAheadMs = clocksAreOff && world.chance(0.3) ? world.between(-180, 180) * 60_000 : 0;
    const signedIn = startRegister(register, { world, shop, device, network, events, clockAheadMs }, life);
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
    setUp(till, number);
    return { life, till };
  };

  let moments = 0;
  const pass = () => {
    moments += 1;
  };
  const worsen = (endLife: () => void) => {
    pass();
    if (moments > MOST_MOMENTS) throw new Error('The day does not end.');
    const breaks = (share: number) => world.chance(share) && world.mayBreak();
    if (!network.cut && !host.isAway && (device.isFull ? world.chance(0.02) : breaks(fillings)))
      fillDisk(!device.isFull);
    // Then a sale is only safe while the service answers, as staff are told. Nothing else goes wrong with it.
    if (device.isFull) return;
    // Even the worst day calms down, or a register that dies at every start would never sell anything.
    if (moments < MOST_MOMENTS / 2 && breaks(deaths)) {
      world.note(`register ${number} dies`);
      endLife();
    }
    if (network.cut ? world.chance(0.05) : breaks(cuts)) {
      network.cut = !network.cut;
      if (network.cut) network.silent = world.chance(0.5);
      world.note(`line ${number} is ${network.cut ? (network.silent ? 'silent' : 'cut') : 'back'}`);
      network.troubles += 1;
      network.onChange();
      events.check();
    }
    if (host.isAway ? world.chance(0.1) : breaks(hostDeaths)) {
      world.note(`host ${number} ${host.isAway ? 'is back' : 'dies'}`);
      network.troubles += 1;
      if (host.isAway) host.comeBack();
      else host.isAway = true;
      events.check();
    }
  };

  const workplace: Workplace = {
    hear: events.tell,
    onMoment: () => {},
    work: async (live) => {
      for (let day = true; day; ) {
        const { life, till } = begin();
        workplace.onMoment = () => worsen(life.end);
        day = await Promise.race([live(till).then(() => false), life.ended.then(() => true)]);
        // Time goes by for the register that is off, too: the other one may wait for it.
        workplace.onMoment = pass;
        life.end();
        // Somebody starts it again at once, or after the lunch break.
        const off = world.chance(0.7) ? world.between(2000, 60000) : world.between(60000, 5400000);
        await new Promise<void>((resolve) => void world.after(off, resolve));
        till.register.scrap();
      }
    },
    closeDay: async () => {
      Object.assign(network, { mishaps: 0, cut: false, isAnsweredFor: false });
      Object.assign(device, { failures: 0, isFull: false });
      host.comeBack();
      events.check();
      const { till } = begin();
      const { useOfflineQueueStore } = till.register;
      await useOfflineQueueStore.getState().load();
      Object.assign(shop.lock, { locked: false, lockReason: null });
      for (let minutes = 0; ; minutes += 1) {
        const { queue, failed } = useOfflineQueueStore.getState();
        if (!queue.length && !failed.length) return till;
        // No story does anything that the service would refuse once the register is open again.
        if (minutes > 30) throw new Error(`Not sent: ${JSON.stringify([...queue, ...failed])}`);
        await sendRefusedAgain(till);
        await till.pause(60000, 60000);
      }
    },
  };
  return workplace;
}
