import { useAuthStore } from '../session/authStore.ts';

/** Whose paper it is. */
export const businessName = (): string => useAuthStore.getState().user?.restaurant?.name || 'Restaurant';
