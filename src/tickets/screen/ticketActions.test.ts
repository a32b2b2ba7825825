import { afterEach, beforeEach, expect } from 'vitest';
import { payTicket } from '../../../demo/sales/tickets.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { deleteTicket, handleArchiveOld } from './ticketActions.ts';
import type { TicketsVisit } from './ticketsVisit.ts';

beforeEach(startPayments);
afterEach(() => setClock());

test('a ticket that another register was paid for is not deleted, and staff read what to do', async ({
  service: { shop },
}) => {
  await signIn(shop);
  const ticket = shop.orders.find(({ ticketStatus }) => ticketStatus === 'SAVED');
  const [staff] = shop.staff;
  if (!ticket || !staff) throw new Error('nothing is open');
  const deleted = deleteTicket(structuredClone(ticket) as OrderRecord, {} as TicketsVisit);
  payTicket(shop, { staff, device: 'elsewhere', replay: false }, ticket, {
    payments: [{ paymentTypeId: 'pay-cash', amountCents: ticket.totalCents }],
  });
  press('Löschen');
  await deleted;
  await until(() => expect(alert()?.text).toContain('bitte über «Retoure»'));
  expect([useNoticeStore.getState().alerts.length, ticket.status]).toEqual([1, 'COMPLETED']);
});

test("a register whose clock shows the night leaves today's open tickets alone when the old ones go", async ({
  service: { shop },
}) => {
  const today = new Date().setHours(0, 1, 0, 0);
  holdTimers(() => today);
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const [old, fresh] = shop.orders.filter(({ ticketStatus }) => ticketStatus === 'SAVED');
  if (!old || !fresh) throw new Error('too little is open');
  old.createdAt = new Date(today - 86_400_000).toISOString();
  fresh.createdAt = new Date(Math.max(today, Date.now() - 3_600_000)).toISOString();
  const archived = handleArchiveOld({ load: async () => {} } as TicketsVisit);
  press('Alte Belege archivieren');
  await archived;
  expect([old.status, fresh.ticketStatus]).toEqual(['CANCELLED', 'SAVED']);
});
