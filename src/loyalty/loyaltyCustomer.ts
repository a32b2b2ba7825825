import { api } from '../service/api.ts';

export interface LoyaltyCustomer {
  email?: string | null;
  name?: string | null;
}

/** A customer number rather than an e-mail address. */
const isCustomerNumber = (text: string): boolean => /^\d+$/.test(text);

/** The customer with this number; null when the answer names none. Rejects when the service knows none. */
export async function fetchLoyaltyCustomer(customerNumber: string): Promise<LoyaltyCustomer | null> {
  const { data } = await api.get<LoyaltyCustomer | null>(`/pos/loyalty/user/${customerNumber}`);
  return data;
}

/** The address of a customer who is named by it or by number; empty when the service knows none. */
export const emailOfCustomer = async (customer: string): Promise<string> =>
  isCustomerNumber(customer) ? ((await fetchLoyaltyCustomer(customer))?.email ?? '') : customer;
