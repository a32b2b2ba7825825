import { after, every, type Stop } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { isCardPaymentActive } from '../terminalLock.ts';
import { oncePerDay } from './oncePerDay.ts';
import { timLogDeviceId, uploadArchivedTimLogs, uploadChangedTimLogs } from './timLogs.ts';
import { isTimAvailable } from './timTerminal.ts';

const FIRST_MS = 300_000;
const PERIOD_MS = 3_600_000;

/** Whether nothing is left for today. A card payment goes first: the rest then waits for the next run. */
async function uploadAll(deviceId: string): Promise<boolean> {
  const options = { shouldStop: isCardPaymentActive };
  const changed = await uploadChangedTimLogs(deviceId, options);
  if (changed.uploaded.length || changed.failed.length)
    console.log('[TIM] scheduled log archive: uploaded', changed.uploaded, 'failed', changed.failed);
  if (changed.stopped) return false;

  const archived = await uploadArchivedTimLogs(deviceId, options);
  const { uploaded, failed, remaining } = archived;
  if (uploaded.length || failed.length)
    console.log('[TIM] archived days: uploaded', uploaded, 'failed', failed, 'remaining', remaining);
  const open = [changed.failed, changed.waiting, changed.postponed, failed, archived.waiting].flat();
  return !open.length && !remaining && !archived.stopped;
}

async function run(): Promise<void> {
  const ip = await storage.get('wordline_terminal_ip');
  if (!ip || !isTimAvailable() || isCardPaymentActive()) return;
  await oncePerDay('last_tim_log_upload_date', () => uploadAll(timLogDeviceId(ip)));
}

/** Sends the terminal's logs to the service, until the answer is called: tried every hour, until a day is complete. */
export function scheduleTimLogUploads(): Stop {
  let running = false;
  const tryRun = async () => {
    if (running) return;
    running = true;
    await run().catch((error) => console.warn('[TIM] scheduled log upload skipped:', error?.message));
    running = false;
  };
  const stops = [after(FIRST_MS, tryRun), every(PERIOD_MS, tryRun)];
  return () => {
    for (const stop of stops) stop();
  };
}
