import { useEffect, useState } from 'react';
import { sleep } from '../../platform/clock.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { fetchMyOpenTablesQuiet } from '../../tables/handover/handoverService.ts';
import { useShiftStore } from '../shiftStore.ts';

type Step = 'checking' | 'tables' | 'choice' | 'endShift';

const CHECK_MS = 3000;

/** One failed read earlier must not cost anybody their report. A shift that comes later still shows. */
const findShift = async (): Promise<unknown> => {
  const { currentShift, loadCurrent } = useShiftStore.getState();
  return currentShift ?? Promise.race([loadCurrent(), sleep(CHECK_MS)]);
};

/** Where somebody who signs out stands. The open tables are looked up first, unless the service is out of reach. */
export function useSignOutSteps() {
  const [step, goTo] = useState<Step>(() => (useOfflineQueueStore.getState().isOnline ? 'checking' : 'choice'));
  const [tableCount, setTableCount] = useState(0);
  useEffect(() => {
    if (!useOfflineQueueStore.getState().isOnline) return;
    let isShown = true;
    void Promise.all([fetchMyOpenTablesQuiet(CHECK_MS), findShift()]).then(([tables]) => {
      if (!isShown) return;
      setTableCount(tables?.count ?? 0);
      goTo(tables?.count ? 'tables' : 'choice');
    });
    return () => {
      isShown = false;
    };
  }, []);
  return { step, tableCount, goTo };
}
