import type { Stop } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { oncePerDay } from './oncePerDay.ts';
import { TIM_LOG_STARTUP_MAX_TIMEOUT_MS } from './timLogRules.ts';
import { timLogDeviceId, uploadChangedTimLogs } from './timLogs.ts';
import { isTimAvailable, TIM_DEFAULT_PORT, timBalance, timConnect } from './timTerminal.ts';

async function sendLogs(ip: string, skipped: string): Promise<void> {
  try {
    const options = { maxTimeoutMs: TIM_LOG_STARTUP_MAX_TIMEOUT_MS };
    const { uploaded, failed } = await uploadChangedTimLogs(timLogDeviceId(ip), options);
    if (uploaded.length || failed.length) console.log('[TIM] log archive: uploaded', uploaded, 'failed', failed);
  } catch (error) {
    console.warn(skipped, error);
  }
}

async function wake(log: (...words: unknown[]) => void): Promise<void> {
  const ip = await storage.get('wordline_terminal_ip');
  if (!ip || !isTimAvailable()) return;
  const port = Number.parseInt((await storage.get('wordline_terminal_port')) ?? '', 10);
  await sendLogs(ip, '[TIM] log archive upload skipped:');
  await timConnect(ip, port > 0 ? port : TIM_DEFAULT_PORT, { tipAllowed: true });
  await oncePerDay('last_tim_balance_date', async (day) => {
    await timBalance();
    await sendLogs(ip, '[TIM] log upload skipped:');
    log('[TIM] auto daily-close done for', day);
    return true;
  });
  log('[TIM] session pre-connected and kept alive');
}

/** Connects the terminal and closes its day, once a day. The answer only keeps it from telling of its success. */
export function startWorldline(): Stop {
  let told = true;
  wake((...words) => {
    if (told) console.log(...words);
  }).catch((error) => console.warn('[TIM] startup connect/daily-close skipped:', error));
  return () => {
    told = false;
  };
}
