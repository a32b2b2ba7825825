import { beforeEach, expect } from 'vitest';
import { payTicket } from '../../../demo/sales/tickets.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { deleteTicket } from './ticketActions.ts';
import type { TicketsVisit } from './ticketsVisit.ts';

beforeEach(startPayments);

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
