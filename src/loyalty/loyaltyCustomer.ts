import { useLanguageStore } from '../i18n/languageStore.ts';
import { api, PATIENCE_MS } from '../service/api.ts';
import { isNetworkFailure } from '../service/apiFailure.ts';

export interface LoyaltyCustomer {
  email?: string | null;
  name?: string | null;
}

/** The number in the link that a customer's QR code holds. */
export const linkedCustomerNumber = (text: string): string | undefined =>
  text.includes('velnora') ? /friend\/(\d+)/.exec(text)?.[1] : undefined;

/** The customer number that was typed, or scanned as a link; none in an e-mail address. */
const customerNumberIn = (text: string): string | undefined => (/^\d+$/.test(text) ? text : linkedCustomerNumber(text));

export const isEmail = (text: string): boolean => text.includes('@');

/** The customer with this number; null when the answer names none. Rejects when the service knows none. */
export async function fetchLoyaltyCustomer(customerNumber: string): Promise<LoyaltyCustomer | null> {
  const { data } = await api.get<LoyaltyCustomer | null>(`/pos/loyalty/user/${encodeURIComponent(customerNumber)}`, {
    timeout: PATIENCE_MS,
  });
  return data;
}

/** The address of a customer who is named by it, by number or by QR code. Rejects when the service knows no such number. */
export async function emailOfCustomer(customer: string): Promise<string> {
  const number = customerNumberIn(customer);
  return number ? ((await fetchLoyaltyCustomer(number))?.email ?? '') : customer;
}

/** "Kunde #4711 nicht gefunden", unless the lookup got no answer: then nobody knows. */
export function customerNotFound(customer: string, error?: unknown): string {
  const { t } = useLanguageStore.getState();
  if (isNetworkFailure(error)) return t('tuvo_call_err_network');
  return `${t('customer')} #${customerNumberIn(customer) ?? customer} ${t('not_found')}`;
}
