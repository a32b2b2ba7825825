import { after, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';

export type ModemAnswer = 'OK' | 'ERROR' | 'TIMEOUT';

/** Sends a modem one command at a time: its answers do not say which one they belong to. */
export function modemCommands(write: (command: string) => Promise<unknown>, timeoutMs: () => number) {
  let settlePending: (answer: ModemAnswer) => void = () => {};
  let last: Promise<unknown> = Promise.resolve();

  const run = (command: string) =>
    new Promise<ModemAnswer>((resolve) => {
      let stopTimer: Stop = () => {};
      const settle = (answer: ModemAnswer) => {
        stopTimer();
        resolve(answer);
      };
      settlePending = settle;
      stopTimer = after(timeoutMs(), () => settle('TIMEOUT'));
      write(command).catch((error) => {
        console.warn(`[UsbModem] Senden fehlgeschlagen: ${command}`, messageOf(error));
        settle('ERROR');
      });
    });

  return {
    send: (command: string): Promise<ModemAnswer> => {
      const answer = last.then(() => run(command));
      last = answer;
      return answer;
    },
    /** Ends the command that waits, if one does. */
    settle: (answer: ModemAnswer): void => settlePending(answer),
  };
}
