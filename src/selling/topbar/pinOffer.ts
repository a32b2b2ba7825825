import { storage } from '../../platform/storage.ts';
import { useAuthStore } from '../../session/authStore.ts';

/** Whoever answered the offer of a PIN on this device is not asked again. */
const answeredKey = (userId: string): string => `pos_pin_offer_${userId}`;

/** Whether somebody without a PIN should be offered one before the register locks. */
export async function shouldOfferPin(): Promise<boolean> {
  const { user, fetchStaffList } = useAuthStore.getState();
  if (!user?.id) return false;
  try {
    if ((await storage.get(answeredKey(user.id))) === '1') return false;
    await fetchStaffList();
    const member = useAuthStore.getState().staffList.find(({ id }) => id === user.id);
    return !!member && !member.hasPin;
  } catch {
    return false;
  }
}

export async function markPinOfferSeen(): Promise<void> {
  const { user } = useAuthStore.getState();
  if (user?.id) await storage.set(answeredKey(user.id), '1').catch(() => {});
}
