import { useLanguageStore } from '../i18n/languageStore.ts';
import { storage } from '../platform/storage.ts';
import { api } from '../service/api.ts';
import { type PaymentType, readPaymentTypes } from './paymentType.ts';

const STORED_KEY = 'pos_payment_types_cache';

/** The types that the service gave last. */
export const readStoredPaymentTypes = async (): Promise<PaymentType[]> =>
  readPaymentTypes(await storage.getJson(STORED_KEY));

/** The active types of the location, named in the language of the screen, which the device keeps for the time without a connection. */
export async function fetchPaymentTypes(): Promise<PaymentType[]> {
  const { language: lang } = useLanguageStore.getState();
  const types = readPaymentTypes((await api.get('/pos/payment-types', { params: { lang } })).data);
  if (types.length) storage.set(STORED_KEY, JSON.stringify(types)).catch(() => {});
  return types;
}

/** A new register has something to pay with also when its connection fails before the first sale. */
export async function knowPaymentTypes(): Promise<void> {
  if (!(await readStoredPaymentTypes()).length) await fetchPaymentTypes();
}
