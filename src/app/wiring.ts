import { setApiSession } from '../session/api.ts';
import { useAuthStore } from '../session/authStore.ts';

/** What sets off what: low files offer hooks, and here they are filled, once, before the register does anything. */
export function fillHooks(): void {
  setApiSession(() => useAuthStore.getState());
}
