// Goods that go back to those who delivered them.
import type { FastifyInstance } from 'fastify';
import { findProduct } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import { nextNumber } from '../sales/orders.ts';
import type { Shop } from '../shop.ts';
import { findStock, moveStock } from './stock.ts';
import { warehouseOf } from './stockList.ts';

/**
 * Names are copied in when the return is booked, so a later change to a product or supplier leaves
 * the record as it was. `supplierId` is null when only a name was given.
 */
export interface SupplierReturn {
  id: string;
  returnNumber: string;
  createdAt: string;
  supplierId: string | null;
  supplierName: string;
  reason: string;
  notes: string | null;
  items: { productId: string; name: string; ean: string | null; quantity: number }[];
}

interface ReturnBody {
  reason?: string;
  items?: { productId?: string; quantity?: number }[];
  notes?: string;
  supplierId?: string;
  supplierName?: string;
}

export const suppliers = [
  { id: 'bijouterie-grosshandel', name: 'Bijouterie-Grosshandel Biel' },
  { id: 'uhrenteile', name: 'Uhrenteile Grenchen AG' },
  { id: 'etui', name: 'Etui & Co.' },
  { id: 'scheideanstalt', name: 'Edelmetall Scheideanstalt' },
];

const reasons = ['defect', 'wrong_delivery', 'recall', 'other'];

export function serveSupplierReturns(app: FastifyInstance, shop: Shop): void {
  // Asked at each request rather than once at the start, because the trade can change while the
  // service runs.
  const refuseWithoutWarehouse = () => {
    if (!('warehouse' in warehouseOf(shop))) throw new Refusal(409, 'no_warehouse');
  };

  app.get('/pos/wms/suppliers', () => shop.suppliers);

  app.get<{ Querystring: { limit?: string } }>('/pos/wms/supplier-returns', ({ query: { limit = '50' } }) => {
    refuseWithoutWarehouse();
    // Returns are pushed as they are booked, so reversing puts the newest first; `toReversed`
    // leaves the stored list alone.
    return shop.supplierReturns.toReversed().slice(0, Number(limit));
  });

  app.post<{ Body: ReturnBody }>('/pos/wms/supplier-returns', ({ body = {}, staff }) => {
    refuseWithoutWarehouse();
    const { reason = '', items = [], notes = null, supplierId = null } = body;
    // An id goes before a name: if it is unknown, the return is refused even when `supplierName`
    // was sent too.
    const supplierName = supplierId ? shop.suppliers.find(({ id }) => id === supplierId)?.name : body.supplierName;
    if (!supplierName) throw new Refusal(400, 'supplier_required');
    if (!reasons.includes(reason) || !items.length || items.length > 50) throw new Refusal(400, 'invalid_request');
    // Every line is checked before anything is booked, so a bad third line leaves stock, numbers
    // and returns untouched. A missing quantity counts as 0 and is refused. As no variant is
    // named, the one with the most pieces is taken.
    const lines = items.map(({ productId, quantity = 0 }) => {
      const item = findStock(shop, { productId });
      if (!item || !(quantity > 0)) throw new Refusal(400, 'invalid_request', { productId, quantity });
      return { item, quantity };
    });

    const booked: SupplierReturn = {
      id: shop.id(),
      returnNumber: nextNumber(shop, 'SR'),
      createdAt: new Date(shop.now()).toISOString(),
      supplierId,
      supplierName,
      reason,
      notes,
      items: lines.map(({ item: { productId }, quantity }) => {
        // If the product is not found, its id stands in for the name.
        const { name = productId, ean = null } = findProduct(shop, productId) ?? {};
        return { productId, name, ean, quantity };
      }),
    };
    shop.supplierReturns.push(booked);
    // A movement has no field for the return, so its number in the notes is the link between them.
    const about = { userName: staff.name, notes: `${booked.returnNumber}, ${supplierName}` };
    // 'RETURN' also marks what customers bring back; the sign tells them apart. Sending back 4 of
    // 5 pieces books -4 and leaves 1.
    for (const { item, quantity } of lines)
      moveStock(shop, item, { quantityDelta: -quantity, reason: 'RETURN', ...about });
    return booked;
  });
}
