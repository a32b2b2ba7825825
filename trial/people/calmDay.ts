import { startDemoService } from '../../demo/service.ts';
import { prepareRegister } from '../register/freshRegister.ts';
import { createWorld } from '../register/world.ts';
import type { Till } from '../till.ts';
import { playTrial, type Story } from '../trial.ts';
import { agreeing } from './cashier.ts';
import { readAlerts } from './waiter.ts';

let prepared: ReturnType<typeof prepareRegister> | undefined;

/**
 * Plays at two registers of one shop what a test needs both for, on a day on which nothing goes wrong. `work` begins once
 * somebody is signed in at each, and they agree to whatever the registers ask.
 */
export async function playCalmDay(
  setUp: NonNullable<Story['setUp']>,
  work: (first: Till, second: Till) => Promise<void>,
): Promise<void> {
  prepared ??= prepareRegister();
  const [service, switchOn] = await Promise.all([startDemoService(), prepared]);
  const { fetch } = globalThis;
  const calm = { chance: () => false, between: (least: number) => least };
  let isOver = false;
  let begin: (second: Till) => void = () => {};
  const second = new Promise<Till>((resolve) => {
    begin = resolve;
  });
  const story: Story = {
    setUp,
    live: async (first) => {
      await first.signedIn();
      const beside = await second;
      const working = work(first, beside);
      await agreeing(first, agreeing(beside, working, readAlerts), readAlerts);
      isOver = true;
      await working;
    },
    liveBeside: async (till) => {
      await till.signedIn();
      begin(till);
      while (!isOver) await till.pause(1000, 1000);
    },
    check: () => {},
  };
  try {
    await playTrial(service, [() => story], Object.assign(createWorld(1), calm), switchOn);
  } finally {
    globalThis.fetch = fetch;
    await service.close();
  }
}
