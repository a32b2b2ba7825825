import type { World } from '../register/world.ts';
import type { Story } from '../trial.ts';

/**
 * Small writes that nobody waits for. Whatever says yes ends them, so one may be missing where somebody else has answered for
 * the service, and be there again where its answer got lost. Each other one arrives once.
 */
export function printLogs({ between }: World): Story {
  const count = between(0, 5);
  const logs: { note: string; isTaken: boolean }[] = [];
  return {
    async live({ shop, register, pause, signedIn, network }) {
      const { api } = register;
      const order = shop.orders[0]?.id;
      while (logs.length < count) {
        await pause(0, 120000);
        await signedIn();
        const log = { note: `print ${logs.length}`, isTaken: false };
        logs.push(log);
        const { troubles } = network;
        const report = api.post(`/pos/orders/${order}/print-log`, { note: log.note });
        report.then(
          ({ status }) => {
            log.isTaken = status !== 202 && network.troubles === troubles;
          },
          () => {},
        );
      }
    },
    check({ shop }) {
      for (const { note, isTaken } of logs) {
        const written = shop.printLog.filter((entry) => 'note' in entry && entry.note === note).length;
        const isRepeated = written > 1 && shop.habits.knownKey !== 'repeats';
        if (isRepeated || (isTaken && written === 0)) throw new Error(`"${note}" is ${written} times in the log.`);
      }
    },
  };
}
