import type { CartState } from '../../cart/store/cartState.ts';
import { printText } from '../printText.ts';
import { navigationLink, orderPageLink } from './printedLinks.ts';
import type { PrintoutBuilder } from './printoutBuilder.ts';

/** Whom an order is for, as its papers tell. */
export interface ReceiptCustomer {
  name?: string | null | undefined;
  phone?: string | null | undefined;
  /** Where a delivery goes. */
  address?: string | null | undefined;
  /** For the driver. */
  note?: string | null | undefined;
}

type MaybeType = string | null | undefined;

export function receiptCustomerFromCart(
  cart: Pick<CartState, 'phoneCustomer' | 'customer' | 'fulfillmentType'>,
): ReceiptCustomer {
  const { phoneCustomer, customer, fulfillmentType } = cart;
  return {
    name: phoneCustomer?.name || customer?.name || null,
    phone: phoneCustomer?.phone || null,
    address: (fulfillmentType === 'DELIVERY' && phoneCustomer?.address) || null,
    note: phoneCustomer?.note || null,
  };
}

/** The phone of a delivery stands with its address. */
export function printCustomerLines(
  paper: PrintoutBuilder,
  fulfillmentType: MaybeType,
  { name, phone }: ReceiptCustomer,
): void {
  if (name) paper.field('customer', name);
  if (phone && fulfillmentType !== 'DELIVERY') paper.field('receipt_phone', phone);
}

export const isDelivered = (fulfillmentType: MaybeType, { address }: ReceiptCustomer): boolean =>
  fulfillmentType === 'DELIVERY' && Boolean(address);

/** Where the driver goes, and the page on which to report: the service knows it only for an order that it has. */
export function printDeliveryBlock(
  paper: PrintoutBuilder,
  fulfillmentType: MaybeType,
  customer: ReceiptCustomer,
  orderId: string | null | undefined,
): void {
  const { address, phone, note } = customer;
  if (!address || !isDelivered(fulfillmentType, customer)) return;
  paper.field('receipt_address', address);
  if (phone) paper.field('receipt_phone', phone);
  if (note) paper.line(`${printText('receipt_delivery_note')}: ${note}`);
  paper.separator().align('center');
  paper.boldLine(printText('receipt_navigation')).qrCode(navigationLink(address)).feed();
  if (orderId) paper.boldLine(printText('receipt_driver_scan')).qrCode(orderPageLink(orderId)).feed();
  paper.align('left');
}
