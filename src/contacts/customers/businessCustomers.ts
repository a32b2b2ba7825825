import type { BusinessCustomer } from '../../cart/businessCustomer.ts';
import { filledText, withIds, withPlainFields } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';

export const BUSINESS_CUSTOMERS = '/pos/business-customers';

export const readBusinessCustomers = (answer: unknown): BusinessCustomer[] =>
  withIds<BusinessCustomer>(answer).map((customer) => ({
    ...withPlainFields(customer),
    companyName: filledText(customer.companyName) ?? '',
  }));

/** The companies that the shop serves; those that the service finds, where something is searched for. */
export async function fetchBusinessCustomers(search = ''): Promise<BusinessCustomer[]> {
  const wanted = search.trim();
  const query = wanted && `?search=${encodeURIComponent(wanted)}`;
  return readBusinessCustomers((await api.get(BUSINESS_CUSTOMERS + query)).data);
}
