import { type FieldKinds, fieldsOf, isRecord, recordsOf, withKinds } from '../../platform/outsideData.ts';

/** The document of a voided or refunded order, as the service made it. Any field may be absent. */
export interface StornoBeleg {
  stornoNumber?: string | null;
  originalOrderNumber?: string | null;
  createdAt?: string | null;
  reason?: string | null;
  staffName?: string | null;
  originalTotalCents?: number | null;
  originalNetCents?: number | null;
  originalTaxCents?: number | null;
  content?: StornoContent | null;
}

export interface StornoContent {
  items?: StornoLine[] | null;
  refundCents?: number | null;
  /** False for a part of the order. */
  isFullRefund?: boolean | null;
  refundMethod?: string | null;
  /** Set when the two amounts below tell how the money went back. */
  cardSplitVersion?: number | null;
  cardRefundCents?: number | null;
  cashRefundCents?: number | null;
  customer?: StornoCustomer | null;
  sellerName?: string | null;
}

export interface StornoLine {
  quantity?: number | null;
  productName?: string | null;
  name?: string | null;
  lineGrossCents?: number | null;
  lineTotalCents?: number | null;
  unitPriceCents?: number | null;
  taxRatePercent?: number | null;
  marginSchemeApplied?: boolean | null;
}

interface StornoCustomer {
  firstName?: string | null;
  lastName?: string | null;
  address?: string | null;
  phone?: string | null;
  email?: string | null;
}

const DOCUMENT: FieldKinds<StornoBeleg> = {
  stornoNumber: 'string',
  originalOrderNumber: 'string',
  createdAt: 'string',
  reason: 'string',
  staffName: 'string',
  originalTotalCents: 'number',
  originalNetCents: 'number',
  originalTaxCents: 'number',
};

const CONTENT: FieldKinds<StornoContent> = {
  refundCents: 'number',
  refundMethod: 'string',
  cardSplitVersion: 'number',
  cardRefundCents: 'number',
  cashRefundCents: 'number',
  sellerName: 'string',
};

const LINE: FieldKinds<StornoLine> = {
  quantity: 'number',
  productName: 'string',
  name: 'string',
  lineGrossCents: 'number',
  lineTotalCents: 'number',
  unitPriceCents: 'number',
  taxRatePercent: 'number',
};

const CUSTOMER: FieldKinds<StornoCustomer> = {
  firstName: 'string',
  lastName: 'string',
  address: 'string',
  phone: 'string',
  email: 'string',
};

/** The document as the service sent it; what cannot be read in it counts as absent. */
export function readStorno(sent: StornoBeleg): StornoBeleg {
  const content = fieldsOf(sent.content) as StornoContent;
  const { items, customer } = content;
  return {
    ...withKinds(sent, DOCUMENT),
    content: {
      ...withKinds(content, CONTENT),
      items: recordsOf(items).map((line) => withKinds(line as StornoLine, LINE)),
      customer: isRecord(customer) ? withKinds(customer as StornoCustomer, CUSTOMER) : null,
    },
  };
}
