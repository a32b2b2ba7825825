import type { World } from '../register/world.ts';
import type { Story } from '../trial.ts';

/** Small writes that nobody waits for and that carry no key of their own: one that was taken arrives once. */
export function printLogs({ between }: World): Story {
  const count = between(0, 5);
  const logs: { note: string; taken: boolean }[] = [];
  return {
    async live({ shop, register, pause, signedIn }) {
      const { api } = register;
      const order = shop.orders[0]?.id;
      while (logs.length < count) {
        await pause(0, 120000);
        await signedIn();
        const log = { note: `print ${logs.length}`, taken: false };
        logs.push(log);
        const report = api.post(`/pos/orders/${order}/print-log`, { note: log.note });
        report.then(
          () => {
            log.taken = true;
          },
          () => {},
        );
      }
    },
    check({ shop }) {
      for (const { note, taken } of logs) {
        const written = shop.printLog.filter((entry) => 'note' in entry && entry.note === note).length;
        if (written > 1 || (taken && written === 0)) throw new Error(`"${note}" is ${written} times in the log.`);
      }
    },
  };
}
