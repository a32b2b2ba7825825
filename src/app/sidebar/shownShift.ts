/*
 * Merges two sources of the open shift, the local store and the service, into one stream of
 * reports. A shared counter numbers each store change and each request, so that a slow reply
 * cannot overwrite something newer.
 */
import { every, type Stop } from '../../platform/clock.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { useShiftStore } from '../../shifts/shiftStore.ts';

const ASK_MS = 30_000;

export interface ShownShift {
  startedAt?: string | null | undefined;
  staffName?: string | null | undefined;
}

async function readShift(): Promise<ShownShift | null> {
  const { data } = await api.get('/pos/shifts/current');
  const { startedAt, staff } = fieldsOf(data);
  // An empty reply means no shift and gives null, not an object with empty fields.
  return data ? { startedAt: filledText(startedAt), staffName: filledText(fieldsOf(staff).name) } : null;
}

/**
 * Reports the open shift as the register and the service know it, whichever spoke last, until the answer is called. The
 * service is asked every 30 seconds.
 */
export function watchShownShift(report: (shift: ShownShift | null) => void): Stop {
  let changes = 0;
  const ask = async () => {
    const asked = ++changes;
    const shift = await readShift().catch(() => null);
    // If a request took number 2 and the store changed meanwhile, the counter is 3 and the reply
    // is dropped. A failed request that is still the latest reports null.
    if (asked === changes) report(shift);
  };
  const follow = ({ currentShift } = useShiftStore.getState()) => {
    changes++;
    report(currentShift);
  };
  // Has to come before ask: it raises the counter too, and would otherwise void the first request.
  follow();
  void ask();
  const stops = [
    every(ASK_MS, ask),
    useShiftStore.subscribe((now, before) => {
      if (now.currentShift !== before.currentShift) follow(now);
    }),
  ];
  return () => {
    // Voids a request still under way, so nothing is reported after the stop.
    changes++;
    for (const stop of stops) stop();
  };
}
