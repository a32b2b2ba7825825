import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import type { Order, OrderLine } from './orderRecord.ts';

/** What the register prints when something was given back or cancelled. */
export interface Storno {
  stornoNumber: string;
  orderId: string;
  originalOrderNumber: string;
  createdAt: string;
  reason: string;
  staffName: string;
  closedIn?: string;
  originalTotalCents: number;
  originalNetCents: number;
  originalTaxCents: number;
  content: {
    items: Pick<OrderLine, 'quantity' | 'productName' | 'lineGrossCents' | 'taxRatePercent' | 'marginSchemeApplied'>[];
    refundCents: number;
    isFullRefund: boolean;
    [detail: string]: unknown;
  };
}

export function writeStorno(
  shop: Shop,
  staff: StaffMember,
  order: Order,
  { reason, ...content }: Storno['content'] & { reason: string },
): Storno {
  const storno = {
    stornoNumber: `ST-${201 + shop.stornos.length}`,
    orderId: order.id,
    originalOrderNumber: order.orderNumber,
    createdAt: new Date(shop.now()).toISOString(),
    reason,
    staffName: staff.name,
    originalTotalCents: order.totalCents,
    originalNetCents: order.totalCents - order.totalTaxCents,
    originalTaxCents: order.totalTaxCents,
    content,
  };
  shop.stornos.push(storno);
  return storno;
}
