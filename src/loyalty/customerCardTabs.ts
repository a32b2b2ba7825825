import { api } from '../service/api.ts';
import { statusOf } from '../service/apiFailure.ts';

/** What a guest runs up on a card, to be paid in the end. */
export interface CustomerCardTab {
  id: string;
  firstName: string;
  lastName: string;
}

/** The open tab of a card; null when there is none. */
export async function findTabByCardUid(uid: string): Promise<CustomerCardTab | null> {
  try {
    const { data } = await api.get<CustomerCardTab | null>(`/pos/customer-cards/by-uid/${encodeURIComponent(uid)}`);
    return data;
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}
