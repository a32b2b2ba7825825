import { FRITZ_ENABLED_KEY } from '../../contacts/monitors/fritzMonitor.ts';
import { SIPMON_ENABLED_KEY } from '../../contacts/monitors/sipMonitor.ts';
import { USBMODEM_ENABLED_KEY } from '../../contacts/monitors/usbModemMonitor.ts';
import { every, type Stop } from '../../platform/clock.ts';
import { listIn, recordsOf } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import { api } from '../../service/api.ts';

const PROBE_MS = 60_000;

/** Whether anything tells this register who calls: a monitor of its own, or a phone paired with the location. */
async function hasCallerSource(): Promise<boolean> {
  const switches = await Promise.all(
    [FRITZ_ENABLED_KEY, SIPMON_ENABLED_KEY, USBMODEM_ENABLED_KEY].map((key) => storage.get(key)),
  );
  if (switches.some((value) => value === '1' || value === 'true')) return true;
  const { data } = await api.get('/pos/caller/devices');
  return recordsOf(listIn(data, 'devices')).some(({ revokedAt }) => !revokedAt);
}

/** Reports it now and every minute, until the answer is called. */
export function watchCallerSources(report: (available: boolean) => void): Stop {
  let ended = false;
  const probe = async () => {
    const available = await hasCallerSource().catch(() => false);
    if (!ended) report(available);
  };
  void probe();
  const stop = every(PROBE_MS, probe);
  return () => {
    ended = true;
    stop();
  };
}
