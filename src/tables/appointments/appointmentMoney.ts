import type { CartLine } from '../../cart/lines/cartLine.ts';
import { now } from '../../platform/clock.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import type { TaxRate } from '../../shop/taxRates.ts';

/** A booked service as the register's list has it. */
export interface Appointment {
  id: string;
  /** Staff see it, and it stands in the name of the line that pays the appointment. */
  appointmentNumber?: string | null;
  status?: string | null;
  totalCents?: number | null;
  priceCents?: number | null;
  payOnSiteCents?: number | null;
  onlineAmountCents?: number | null;
  paymentMethod?: string | null;
  /** The sale that has paid it. */
  orderId?: string | null;
  service?: { name?: string | null } | null;
  startTime?: string | null;
  endTime?: string | null;
  customerName?: string | null;
  staffMember?: { name?: string | null } | null;
}

export type AppointmentState =
  | 'closed'
  | 'pos_paid'
  /** The customer is paying online right now. */
  | 'online_open'
  | 'partial'
  | 'online_paid'
  | 'on_site'
  | 'no_price'
  /** Booked online, and nobody says what was paid. */
  | 'unknown';

export interface AppointmentMoney {
  state: AppointmentState;
  totalCents: number;
  onlineCents: number | null;
  onSiteCents: number | null;
  /** What the register charges without asking. */
  chargeCents: number | null;
}

const CLOSED = ['CANCELLED', 'REJECTED', 'NO_SHOW'];

/** An amount of the service; null for one that is missing, negative or sent as text. */
const centsOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0 ? Math.trunc(value) : null;

/** What was paid online and what is due here, within the price; null when the service does not tell them apart. */
function splitOf(appointment: Appointment, totalCents: number): { online: number; onSite: number } | null {
  const sentOnSite = centsOf(appointment.payOnSiteCents);
  const sentOnline = centsOf(appointment.onlineAmountCents);
  const paysHere = ['manual', 'pos'].includes(textOf(appointment.paymentMethod).toLowerCase());
  if (sentOnSite === null && sentOnline === null && !paysHere) return null;
  const online = sentOnline ?? (sentOnSite === null ? 0 : Math.max(0, totalCents - sentOnSite));
  const onSite = sentOnSite ?? Math.max(0, totalCents - online);
  if (!totalCents) return { online, onSite };
  const bounded = Math.min(online, totalCents);
  return { online: bounded, onSite: Math.min(onSite, totalCents - bounded) };
}

/** How an appointment stands with its money, and what is still to be charged. */
export function appointmentMoney(record: Appointment | null | undefined): AppointmentMoney {
  const appointment: Partial<Appointment> = fieldsOf(record);
  const totalCents = centsOf(appointment.totalCents) || centsOf(appointment.priceCents) || 0;
  const status = textOf(appointment.status).toUpperCase();
  const result = (
    state: AppointmentState,
    onlineCents: number | null,
    onSiteCents: number | null,
    chargeCents: number | null = null,
  ): AppointmentMoney => ({ state, totalCents, onlineCents, onSiteCents, chargeCents });

  if (CLOSED.includes(status)) return result('closed', null, 0);
  const split = splitOf(appointment as Appointment, totalCents);
  if (!split) return result(appointment.orderId ? 'pos_paid' : 'unknown', null, null);
  const { online, onSite } = split;
  if (appointment.orderId) return result('pos_paid', online, onSite);
  if (online > 0) {
    if (status === 'PENDING') return result('online_open', online, onSite);
    return onSite > 0 ? result('partial', online, onSite, onSite) : result('online_paid', online, 0);
  }
  const due = onSite || totalCents;
  return due > 0 ? result('on_site', 0, due, due) : result('no_price', 0, 0);
}

/** The cashier types what is due: the register does not know it. */
export const appointmentNeedsManualAmount = ({ state }: AppointmentMoney): boolean =>
  state === 'no_price' || state === 'unknown';

export const appointmentCheckoutAllowed = (money: AppointmentMoney): boolean =>
  money.state === 'partial' || money.state === 'on_site' || appointmentNeedsManualAmount(money);

/** The most that may be typed; null without a bound. */
export const appointmentManualAmountMax = ({ totalCents }: AppointmentMoney): number | null =>
  totalCents > 0 ? totalCents : null;

/** What goes into the cart; null when nothing may be charged. */
export function appointmentChargeAmount(money: AppointmentMoney, typedCents?: number | null): number | null {
  if (!appointmentCheckoutAllowed(money)) return null;
  if (!appointmentNeedsManualAmount(money)) return money.chargeCents || null;
  const typed = typedCents ?? 0;
  const isAllowed = Number.isInteger(typed) && typed > 0 && typed <= (appointmentManualAmountMax(money) ?? typed);
  return isAllowed ? typed : null;
}

export const appointmentMoneyChanged = (before: AppointmentMoney, after: AppointmentMoney): boolean =>
  before.state !== after.state || before.chargeCents !== after.chargeCents;

/** "Termin T-1018 — Damenschnitt". */
export function appointmentLineName(prefix: string, number: string, serviceName?: string | null): string {
  const service = textOf(serviceName);
  return `${prefix} ${number}${service && ` — ${service}`}`.trim();
}

/** Stands for the appointment in the cart. */
export function buildAppointmentProduct(name: string, priceCents: number, taxRate: TaxRate, at = now()): MenuProduct {
  if (!Number.isInteger(priceCents) || priceCents <= 0) throw new Error('appointment_amount_invalid');
  return {
    id: `manual-${at}`,
    locationId: '',
    name,
    basePriceCents: priceCents,
    isActive: true,
    isDrink: false,
    sortOrder: 0,
    taxRate: {
      id: taxRate.id || '',
      locationId: taxRate.locationId || '',
      name: taxRate.name,
      rate: taxRate.rate,
      isDefault: false,
      isActive: true,
    },
  };
}

/** Whether the number stands in the name of any line, also as a part of a longer one. */
export const cartHasAppointmentLine = (lines: readonly CartLine[] | null | undefined, number: string): boolean =>
  !!textOf(number) && (lines ?? []).some(({ product }) => textOf(product?.name).includes(textOf(number)));

/** The same for a booked order. One that lists no lines may hold any. */
export const orderMatchesAppointment = (order: OrderRecord | null | undefined, number: string): boolean =>
  !!order &&
  !!textOf(number) &&
  (!Array.isArray(order.items) || order.items.some(({ productName }) => textOf(productName).includes(textOf(number))));
