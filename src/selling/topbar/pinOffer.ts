import { sleep } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { useAuthStore } from '../../session/authStore.ts';

/** Whoever answered the offer of a PIN on this device is not asked again. */
const answeredKey = (userId: string): string => `pos_pin_offer_${userId}`;

/** The register waits no longer than this for the service before it locks. */
const STAFF_WAIT_MS = 2000;

/** Whether somebody without a PIN should be offered one before the register locks. */
export async function shouldOfferPin(): Promise<boolean> {
  const { user, fetchStaffList } = useAuthStore.getState();
  if (!user?.id) return false;
  try {
    if ((await storage.get(answeredKey(user.id))) === '1') return false;
    const isKnown = await Promise.race([fetchStaffList().then(() => true), sleep(STAFF_WAIT_MS)]);
    const member = useAuthStore.getState().staffList.find(({ id }) => id === user.id);
    return !!isKnown && !!member && !member.hasPin;
  } catch {
    return false;
  }
}

export async function markPinOfferSeen(): Promise<void> {
  const { user } = useAuthStore.getState();
  if (user?.id) await storage.set(answeredKey(user.id), '1').catch(() => {});
}
