import { create } from 'zustand';
import { clockTime } from '../../i18n/clockTime.ts';
import { now } from '../../platform/clock.ts';
import { api } from '../../service/api.ts';
import { CashRecyclerClient } from './cashRecyclerClient.ts';
import type { CashRecyclerConfig } from './recyclerConfig.ts';
import {
  buildInventorySnapshot,
  type DenominationMap,
  type InventorySnapshot,
  isWatermarkBelow,
  mapDenominations,
} from './recyclerInventory.ts';

interface RecyclerScreenState {
  /** The machine that the screen shows; none while it is not known, or there is none. */
  config: CashRecyclerConfig | null;
  level: DenominationMap | null;
  /** "10:32". */
  levelTime: string;
  /** Somebody waits for a reading. */
  reading: boolean;
  /** The key of a text. */
  errorKey: string;
  lowChange: boolean;
  movementAmount: string;
  /** Cash is being moved by hand. It goes on when the screen closes. */
  moving: boolean;
  movementMessage: { text: string; isGood: boolean } | null;
}

export const useRecyclerScreenStore = create<RecyclerScreenState>(() => ({
  config: null,
  level: null,
  levelTime: '',
  reading: false,
  errorKey: '',
  lowChange: false,
  movementAmount: '',
  moving: false,
  movementMessage: null,
}));

/** Shows what the machine holds, and tells the service. */
export function showLevel(inventory: unknown): InventorySnapshot {
  const levelTime = clockTime(now());
  useRecyclerScreenStore.setState({ level: mapDenominations(inventory), levelTime, errorKey: '' });
  const snapshot = buildInventorySnapshot(inventory);
  api.post('/pos/cashrecycler/inventory', snapshot).catch(() => {});
  return snapshot;
}

let isReading = false;

/** Reads the machine. A silent reading shows what it finds, but neither that it works nor that it failed. */
export async function readRecyclerLevel(isSilent: boolean): Promise<void> {
  const { config, moving } = useRecyclerScreenStore.getState();
  if (!config || isReading || moving) return;
  const say = (state: Partial<Pick<RecyclerScreenState, 'reading' | 'errorKey'>>) =>
    isSilent || useRecyclerScreenStore.setState(state);
  isReading = true;
  say({ reading: true, errorKey: '' });
  try {
    const machine = new CashRecyclerClient(config);
    const errorKey = await machine.whyNotReady();
    if (errorKey) return void say({ errorKey });
    const inventory = await machine.inventory();
    showLevel(inventory);
    useRecyclerScreenStore.setState({ lowChange: isWatermarkBelow(await machine.watermark(), inventory) === true });
  } catch {
    say({ errorKey: 'cashrecycler_close_offline' });
  } finally {
    isReading = false;
    say({ reading: false });
  }
}
