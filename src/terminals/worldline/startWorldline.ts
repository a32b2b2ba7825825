import type { Stop } from '../../platform/clock.ts';
import { whenTerminalRests } from '../terminalLock.ts';
import { oncePerDay } from './oncePerDay.ts';
import { tellInterruptedTimPurchase } from './openPurchase.ts';
import { beginDayClose } from './timDayClose.ts';
import { TIM_LOG_STARTUP_MAX_TIMEOUT_MS } from './timLogRules.ts';
import { timLogDeviceId, uploadChangedTimLogs } from './timLogs.ts';
import { isTimAvailable, storedTimAddress, timBalance, timConnect, timGetStatus } from './timTerminal.ts';

async function sendLogs(ip: string, skipped: string): Promise<void> {
  try {
    const options = { maxTimeoutMs: TIM_LOG_STARTUP_MAX_TIMEOUT_MS };
    const { uploaded, failed } = await uploadChangedTimLogs(timLogDeviceId(ip), options);
    if (uploaded.length || failed.length) console.log('[TIM] log archive: uploaded', uploaded, 'failed', failed);
  } catch (error) {
    console.warn(skipped, error);
  }
}

const isBusy = async (): Promise<boolean> => (await timGetStatus().catch(() => null))?.busy === true;

async function wake(log: (...words: unknown[]) => void): Promise<void> {
  // What runs right now was not interrupted, and its day must not be closed in the middle of it.
  await whenTerminalRests(isBusy);
  await tellInterruptedTimPurchase();
  const address = await storedTimAddress();
  if (!address || !isTimAvailable()) return;
  const { terminalIp: ip, terminalPort } = address;
  await sendLogs(ip, '[TIM] log archive upload skipped:');
  // The first guest may have come meanwhile.
  await whenTerminalRests(isBusy);
  const endDayClose = beginDayClose();
  try {
    await timConnect(ip, terminalPort, { tipAllowed: true });
    await oncePerDay('last_tim_balance_date', async (day) => {
      await timBalance();
      endDayClose();
      await sendLogs(ip, '[TIM] log upload skipped:');
      log('[TIM] auto daily-close done for', day);
      return true;
    });
  } finally {
    endDayClose();
  }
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
