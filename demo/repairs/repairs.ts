// What customers leave to be mended.
import type { FastifyInstance } from 'fastify';
import { noteContact } from '../guests/contacts.ts';
import { comparablePhone } from '../guests/people.ts';
import { Refusal } from '../requests/refusal.ts';
import { findOrder, isPaidFor, nextNumber } from '../sales/orders.ts';
import type { Shop } from '../shop.ts';

export type RepairStatus = 'ACCEPTED' | 'IN_PROGRESS' | 'READY' | 'PICKED_UP' | 'CANCELLED';

export interface Repair {
  id: string;
  repairNumber: string;
  status: RepairStatus;
  customerName: string;
  customerPhone: string | null;
  customerEmail: string;
  objectLabel: string;
  serialNumber?: string;
  ean?: string;
  accessories?: string;
  defect: string;
  estimateCents?: number;
  street?: string;
  postalCode?: string;
  city?: string;
  createdAt: string;
  /** The sale that paid it. */
  orderId?: string;
  /** It went home without being paid. */
  warranty?: true;
  /**
   * Oldest first. The last entry has the same status as the repair, because step writes both
   * together.
   */
  statusLog: { status: RepairStatus; at: string; by: string }[];
}

/** The only changes that staff can make; a piece that is ready or in work goes home by a pickup. */
const nextStatuses: Record<RepairStatus, RepairStatus[]> = {
  ACCEPTED: ['IN_PROGRESS', 'READY', 'CANCELLED'],
  IN_PROGRESS: ['READY', 'CANCELLED'],
  READY: ['IN_PROGRESS'],
  PICKED_UP: [],
  CANCELLED: [],
};

type IntakeBody = Partial<Omit<Repair, 'id' | 'repairNumber' | 'status' | 'createdAt' | 'orderId' | 'statusLog'>>;
type ById = { Params: { id: string } };

export function serveRepairs(app: FastifyInstance, shop: Shop): void {
  // Gives the stored repair itself, not a copy, so what a route changes on it is changed in the
  // shop.
  const find = (wanted: string): Repair => {
    const found = shop.repairs.find(({ id }) => id === wanted);
    if (!found) throw new Refusal(404, 'repair_not_found');
    return found;
  };
  // Does not check whether the change is allowed. Each route must do that before it calls this,
  // since the status and its log entry are written at once.
  const step = (repair: Repair, status: RepairStatus, by: string): Repair => {
    repair.status = status;
    repair.statusLog.push({ status, at: new Date(shop.now()).toISOString(), by });
    return repair;
  };

  app.get<{ Querystring: { status?: string; search?: string } }>('/pos/repairs', ({ query }) => {
    const search = query.search?.trim().toLowerCase() ?? '';
    // The search may be a phone number as well as text. When it yields no number, phone is
    // undefined and must not be compared, or it would match each repair whose own phone yields
    // none either.
    const phone = comparablePhone(search);
    const isFound = ({ repairNumber, customerName, customerPhone }: Repair) =>
      `${repairNumber} ${customerName}`.toLowerCase().includes(search) ||
      (phone !== undefined && comparablePhone(customerPhone ?? '') === phone);
    // Repairs are pushed as they come in, so the reversed list starts with the latest. The filter
    // has made a new array by then; reversing shop.repairs itself would turn the stored order
    // around.
    return {
      repairs: shop.repairs
        .filter((repair) => (!query.status || repair.status === query.status) && isFound(repair))
        .reverse(),
    };
  });

  app.post<{ Body?: IntakeBody }>('/pos/repairs', ({ body = {}, staff }) => {
    const { customerName, customerPhone = null, customerEmail, objectLabel, defect } = body;
    // The checks run before a contact is noted or a number is drawn, so a refused intake leaves no
    // gap in the repair numbers. A body without anything is answered with email_required.
    if (!customerEmail) throw new Refusal(400, 'email_required');
    if (!/^\S+@\S+\.\S{2,}$/.test(customerEmail)) throw new Refusal(400, 'invalid_email');
    if (!customerName || !objectLabel || !defect) throw new Refusal(400, 'invalid_request');
    noteContact(shop, body);
    // The fields are picked by name, so an id, a status or an orderId sent along in the body does
    // not get into the repair.
    const { serialNumber, ean, accessories, estimateCents, street, postalCode, city } = body;
    const optional = { serialNumber, ean, accessories, estimateCents, street, postalCode, city };
    // Going through JSON drops the optional fields that are undefined, so they are absent from the
    // repair instead of standing there without a value. The log starts empty because step adds the
    // first entry below.
    const repair: Repair = {
      id: shop.id(),
      repairNumber: nextNumber(shop, 'REP'),
      status: 'ACCEPTED',
      customerName,
      customerPhone,
      customerEmail,
      objectLabel,
      defect,
      createdAt: new Date(shop.now()).toISOString(),
      statusLog: [],
      ...JSON.parse(JSON.stringify(optional)),
    };
    shop.repairs.push(repair);
    return step(repair, 'ACCEPTED', staff.name);
  });

  app.put<ById & { Body?: { status?: RepairStatus } }>('/pos/repairs/:id/status', ({ params, body, staff }) => {
    const repair = find(params.id);
    const status = body?.status;
    // A missing status is refused like a wrong one. READY may go back to IN_PROGRESS but not to
    // CANCELLED, and PICKED_UP is in no list, so this route cannot get past the payment check of
    // the pickup.
    if (!status || !nextStatuses[repair.status].includes(status)) throw new Refusal(409, 'invalid_status_transition');
    return step(repair, status, staff.name);
  });

  app.put<ById & { Body?: { orderId?: string } }>('/pos/repairs/:id/link-order', ({ params, body }) => {
    const repair = find(params.id);
    // Links the order whether or not it is paid; the pickup looks at that.
    repair.orderId = findOrder(shop, body?.orderId ?? '').id;
    return repair;
  });

  app.put<ById & { Body?: { orderId?: string; warranty?: boolean } }>(
    '/pos/repairs/:id/pickup',
    ({ params, body = {}, staff }) => {
      const repair = find(params.id);
      if (!['IN_PROGRESS', 'READY'].includes(repair.status)) throw new Refusal(409, 'invalid_status_transition');
      // An order named at the pickup goes before the one linked earlier. It is looked up without a
      // refusal of its own, because a warranty pickup needs no sale.
      const orderId = body.orderId ?? repair.orderId;
      const sale = shop.orders.find(({ id }) => id === orderId);
      if (!body.warranty && !(sale && isPaidFor(sale))) throw new Refusal(409, 'not_paid_yet');
      // Object.assign passes over undefined and false, so a pickup without an order or without
      // warranty leaves that field as it was.
      Object.assign(repair, orderId && { orderId }, body.warranty && { warranty: true });
      return step(repair, 'PICKED_UP', staff.name);
    },
  );
}
