import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export interface BusinessCustomer {
  id: string;
  companyName: string;
  vatId: string | null;
  contactName: string | null;
  email: string | null;
  phone: string | null;
  street: string | null;
  postalCode: string | null;
  city: string | null;
  country: string;
  customerDiscountPct: number;
  notes: string | null;
  discountOnCustomerPrices: boolean;
  prices: { productId: string; variantId: string | null; priceCents: number }[];
}

const customer = (
  fields: Pick<BusinessCustomer, 'id' | 'companyName'> & Partial<BusinessCustomer>,
): BusinessCustomer => ({
  vatId: '',
  contactName: '',
  email: '',
  phone: '',
  street: '',
  postalCode: '8400',
  city: 'Winterthur',
  country: 'CH',
  customerDiscountPct: 0,
  notes: '',
  discountOnCustomerPrices: false,
  prices: [],
  ...fields,
});

export const businessCustomers = [
  customer({
    id: 'firma-hotel',
    companyName: 'Hotel Krone Garni',
    vatId: 'CHE-112.233.447',
    contactName: 'Regula Frei',
    email: 'empfang@hotel-krone.example',
    phone: '+41 52 555 04 10',
    street: 'Obertor 3',
    customerDiscountPct: 5,
    notes: 'Holt täglich um 06:15 ab',
    prices: [
      { productId: 'buttergipfel', variantId: null, priceCents: 145 },
      { productId: 'weggli', variantId: null, priceCents: 95 },
      { productId: 'butterzopf', variantId: 'butterzopf-1-kg', priceCents: 1050 },
    ],
  }),
  customer({
    id: 'firma-schreinerei',
    companyName: 'Schreinerei Wyss AG',
    vatId: 'CHE-109.322.551',
    contactName: 'Beat Wyss',
    email: 'buero@schreinerei-wyss.example',
    phone: '+41 52 555 07 32',
    street: 'Industriestrasse 18',
    postalCode: '8404',
    customerDiscountPct: 10,
  }),
  customer({
    id: 'firma-verein',
    companyName: 'Quartierverein Altstadt',
    contactName: 'Lea Suter',
    street: 'Steinberggasse 40',
  }),
];

type Written = Omit<BusinessCustomer, 'id' | 'prices' | 'discountOnCustomerPrices'>;

/** Its prices are asked for by themselves. */
const recordOf = ({ prices: _prices, discountOnCustomerPrices: _discount, ...customer }: BusinessCustomer) => customer;

function readWritten(body: Partial<Written> = {}): Partial<Written> {
  if (!body.companyName?.trim()) throw new Refusal(400, 'company_name_required');
  const percent = body.customerDiscountPct ?? 0;
  if (typeof percent !== 'number' || percent < 0 || percent > 100) throw new Refusal(400, 'invalid_discount');
  return body;
}

export function serveBusinessCustomers(app: FastifyInstance, shop: Shop): void {
  type ById = { Params: { id: string } };
  const find = (wanted: string): BusinessCustomer => {
    const found = shop.businessCustomers.find(({ id }) => id === wanted);
    if (!found) throw new Refusal(404, 'business_customer_not_found');
    return found;
  };

  app.get<{ Querystring: { search?: string } }>('/pos/business-customers', ({ query }) => {
    const wanted = query.search?.trim().toLowerCase() ?? '';
    return shop.businessCustomers
      .filter(({ companyName, contactName }) => `${companyName} ${contactName}`.toLowerCase().includes(wanted))
      .map(recordOf);
  });
  app.post<{ Body?: Partial<Written> }>('/pos/business-customers', ({ body }) => {
    const written = readWritten(body);
    const added = { ...customer({ id: shop.id(), companyName: '' }), ...written };
    shop.businessCustomers.push(added);
    return recordOf(added);
  });
  app.put<ById & { Body?: Partial<Written> }>('/pos/business-customers/:id', ({ params, body }) =>
    recordOf(Object.assign(find(params.id), readWritten(body))),
  );
  app.delete<ById>('/pos/business-customers/:id', ({ params }) => {
    const gone = find(params.id);
    shop.businessCustomers = shop.businessCustomers.filter((other) => other !== gone);
    return { success: true };
  });
  app.get<ById>('/pos/business-customers/:id/prices', ({ params }) => {
    const { id, prices, customerDiscountPct, discountOnCustomerPrices } = find(params.id);
    return { businessCustomerId: id, customerDiscountPct, discountOnCustomerPrices, prices };
  });
}
