import { expect, test } from 'vitest';
import {
  type Appointment,
  appointmentChargeAmount,
  appointmentLineName,
  appointmentMoney,
  buildAppointmentProduct,
} from './appointmentMoney.ts';

/** "partial 6000 = 2000 + 4000, charges 4000". */
function told(fields: Partial<Appointment>): string {
  const { state, totalCents, onlineCents, onSiteCents, chargeCents } = appointmentMoney({ id: 'a', ...fields });
  return `${state} ${totalCents} = ${onlineCents} + ${onSiteCents}, charges ${chargeCents}`;
}

const total = { totalCents: 6000, status: 'CONFIRMED' };

test.each<[Partial<Appointment>, string]>([
  [{ totalCents: 0, priceCents: 4500, paymentMethod: 'POS' }, 'on_site 4500 = 0 + 4500, charges 4500'],
  [{ ...total, status: 'cancelled', orderId: 'o', onlineAmountCents: 1 }, 'closed 6000 = null + 0, charges null'],
  [{ ...total, payOnSiteCents: 0, onlineAmountCents: 0 }, 'on_site 6000 = 0 + 6000, charges 6000'],
  [{ ...total, onlineAmountCents: 2000 }, 'partial 6000 = 2000 + 4000, charges 4000'],
  [{ ...total, onlineAmountCents: 2000, status: 'PENDING' }, 'online_open 6000 = 2000 + 4000, charges null'],
  [{ ...total, onlineAmountCents: 8000 }, 'online_paid 6000 = 6000 + 0, charges null'],
  [{ ...total, payOnSiteCents: 2500, onlineAmountCents: 2000 }, 'partial 6000 = 2000 + 2500, charges 2500'],
  [{ ...total, payOnSiteCents: 7000 }, 'on_site 6000 = 0 + 6000, charges 6000'],
  [{ ...total, payOnSiteCents: 3000 }, 'partial 6000 = 3000 + 3000, charges 3000'],
  [{ ...total, payOnSiteCents: 3000, onlineAmountCents: 0 }, 'on_site 6000 = 0 + 3000, charges 3000'],
  [{ payOnSiteCents: 5000 }, 'on_site 0 = 0 + 5000, charges 5000'],
  [{ ...total, payOnSiteCents: 12.9 }, 'partial 6000 = 5988 + 12, charges 12'],
  [total, 'unknown 6000 = null + null, charges null'],
  [{ ...total, orderId: 'o' }, 'pos_paid 6000 = null + null, charges null'],
  [{ ...total, orderId: 'o', onlineAmountCents: 2000 }, 'pos_paid 6000 = 2000 + 4000, charges null'],
  [{ totalCents: '6000' as unknown as number, paymentMethod: 'manual' }, 'no_price 0 = 0 + 0, charges null'],
])('%j is %s', (fields, expected) => {
  expect(told(fields)).toBe(expected);
});

test('only what the register does not know is typed, and never more than the price', () => {
  const unknown = appointmentMoney({ id: 'a', ...total });
  expect([6000, 6001, 0, 10.5, null].map((typed) => appointmentChargeAmount(unknown, typed))).toEqual([
    6000,
    null,
    null,
    null,
    null,
  ]);
  const free = appointmentMoney({ id: 'a', paymentMethod: 'pos' });
  expect([appointmentChargeAmount(free, 99_999), appointmentChargeAmount(free, 0)]).toEqual([99_999, null]);
  const partial = appointmentMoney({ id: 'a', ...total, onlineAmountCents: 2000 });
  expect(appointmentChargeAmount(partial, 100)).toBe(4000);
});

test('the line names the appointment, and costs something', () => {
  expect(appointmentLineName('Termin', 'T-18', ' Schnitt ')).toBe('Termin T-18 — Schnitt');
  expect(appointmentLineName('Termin', 'T-18', ' ')).toBe('Termin T-18');
  const rate = { id: 'r', locationId: 'l', name: 'Normal', rate: 8.1, isDefault: true, isActive: true };
  expect(() => buildAppointmentProduct('Termin', 0, rate)).toThrow('appointment_amount_invalid');
});
