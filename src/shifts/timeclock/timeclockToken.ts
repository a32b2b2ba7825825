import { every, type Stop } from '../../platform/clock.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';

const RENEW_MS = 5000;

/**
 * Reports the code that clocks staff in and out, and each that takes its place; null when the service knows no time clock,
 * which is asked no more then.
 */
export function followTimeclockToken(report: (token: string | null) => void): Stop {
  let isWanted = true;
  const ask = async () => {
    try {
      const { data } = await api.get('/pos/timeclock/token');
      const token = filledText(fieldsOf(data).token);
      if (isWanted && token) report(token);
    } catch (error) {
      // Whatever else went wrong, the code shown last may still hold.
      if (!isWanted || statusOf(error) !== 404) return;
      stop();
      report(null);
    }
  };
  const stopTimer = every(RENEW_MS, ask);
  const stop = () => {
    isWanted = false;
    stopTimer();
  };
  void ask();
  return stop;
}
