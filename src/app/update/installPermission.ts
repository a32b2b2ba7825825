import { apkUpdater } from '../../platform/apkUpdater.ts';
import { every, type Stop } from '../../platform/clock.ts';
import { onForeground } from '../../platform/foreground.ts';

const PROBE_MS = 1000;
const PROBES = 180;

/**
 * Waits until the device lets the register install packages: asked each second for three minutes, and whenever somebody
 * comes back from the settings. Calls back once.
 */
export function watchInstallPermission(granted: () => void): Stop {
  let ended = false;
  let probes = 0;
  const probe = async (source: 'timer' | 'appstate') => {
    const allowed = await apkUpdater.canRequestPackageInstalls().catch(() => undefined);
    if (ended || allowed === undefined) return;
    if (allowed || source === 'appstate') console.log(`[update] permission probe (${source}):`, allowed);
    if (!allowed) return;
    end();
    granted();
  };
  const stops = [
    onForeground(() => void probe('appstate')),
    every(PROBE_MS, () => {
      probes += 1;
      if (probes > PROBES) end();
      else void probe('timer');
    }),
  ];
  function end() {
    ended = true;
    for (const stop of stops) stop();
  }
  return end;
}
