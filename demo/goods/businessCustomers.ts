import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export interface BusinessCustomer {
  id: string;
  companyName: string;
  vatId: string;
  contactName: string;
  email: string;
  phone: string;
  street: string;
  postalCode: string;
  city: string;
  country: string;
  customerDiscountPct: number;
  notes: string;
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

export function serveBusinessCustomers(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { search?: string } }>('/pos/business-customers', ({ query }) => {
    const wanted = query.search?.trim().toLowerCase() ?? '';
    return shop.businessCustomers
      .filter(({ companyName, contactName }) => `${companyName} ${contactName}`.toLowerCase().includes(wanted))
      .map(({ prices: _prices, discountOnCustomerPrices: _discount, ...customer }) => customer);
  });
  app.get<{ Params: { id: string } }>('/pos/business-customers/:id/prices', ({ params }) => {
    const found = shop.businessCustomers.find(({ id }) => id === params.id);
    if (!found) throw new Refusal(404, 'business_customer_not_found');
    const { id, prices, customerDiscountPct, discountOnCustomerPrices } = found;
    return { businessCustomerId: id, customerDiscountPct, discountOnCustomerPrices, prices };
  });
}
