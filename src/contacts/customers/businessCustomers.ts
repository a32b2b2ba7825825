import type { BusinessCustomer } from '../../cart/businessCustomer.ts';
import { type FieldKinds, withIds, withKinds } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';

export const BUSINESS_CUSTOMERS = '/pos/business-customers';

const KINDS: FieldKinds<BusinessCustomer> = {
  id: 'string',
  companyName: 'string',
  vatId: 'string',
  contactName: 'string',
  email: 'string',
  phone: 'string',
  street: 'string',
  postalCode: 'string',
  city: 'string',
  country: 'string',
  customerDiscountPct: 'number',
  notes: 'string',
};

export const readBusinessCustomers = (answer: unknown): BusinessCustomer[] =>
  withIds<BusinessCustomer>(answer).map((customer) => {
    const read = withKinds(customer, KINDS);
    return { ...read, companyName: read.companyName ?? '' };
  });

/** The companies that the shop serves; those that the service finds, where something is searched for. */
export async function fetchBusinessCustomers(search = ''): Promise<BusinessCustomer[]> {
  const wanted = search.trim();
  const query = wanted && `?search=${encodeURIComponent(wanted)}`;
  return readBusinessCustomers((await api.get(BUSINESS_CUSTOMERS + query)).data);
}
