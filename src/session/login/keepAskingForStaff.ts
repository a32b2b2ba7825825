import { after, type Stop } from '../../platform/clock.ts';
import { useAuthStore } from '../authStore.ts';

const ASK_AGAIN_MS = 5000;

/** Until somebody is there: the register may be up, or locked, while its network is not. */
export function keepAskingForStaff(onAsked = () => {}): Stop {
  let closed = false;
  const ask = async () => {
    if (closed) return;
    await useAuthStore.getState().fetchStaffList();
    onAsked();
    if (useAuthStore.getState().staffList.length === 0) after(ASK_AGAIN_MS, ask);
  };
  void ask();
  return () => {
    closed = true;
  };
}
