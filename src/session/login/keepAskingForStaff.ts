import { after, type Stop } from '../../platform/clock.ts';
import { useAuthStore } from '../authStore.ts';

const ASK_AGAIN_MS = 5000;

/** Until the service has named somebody: the register may be up, or locked, while its network is not. */
export function keepAskingForStaff(onAsked = () => {}): Stop {
  let closed = false;
  const ask = async () => {
    if (closed) return;
    const isAnswered = await useAuthStore.getState().fetchStaffList();
    onAsked();
    if (!isAnswered || useAuthStore.getState().staffList.length === 0) after(ASK_AGAIN_MS, ask);
  };
  void ask();
  return () => {
    closed = true;
  };
}
