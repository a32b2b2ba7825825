import { beforeEach, expect, test } from 'vitest';
import { useNoticeStore } from '../platform/notices.ts';
import {
  appointmentIdsForBooking,
  appointmentRefsOfCart,
  getPendingAppointmentCheckout,
  namesNumber,
  resetAppointmentLinkMemory,
  setPendingAppointmentCheckout,
} from './appointmentLinks.ts';
import { settleAppointmentLinks } from './appointmentOutcomes.ts';
import type { CartLine } from './lines/cartLine.ts';

const ref = (id: string, number = `T-${id}`) => ({ id, number });
const line = (name: string, appointmentRef?: ReturnType<typeof ref>) =>
  ({
    product: { id: name, name, basePriceCents: 100 },
    quantity: 1,
    ...(appointmentRef && { appointmentRef }),
  }) as CartLine;

beforeEach(() => {
  resetAppointmentLinkMemory();
  useNoticeStore.setState({ alerts: [], toasts: [] });
});

test('a number counts as such, not as a part of a longer one', () => {
  const found = ['Termin 102 — Schnitt', 'Termin 1023', 'Termin A102', '1021, 102', '(102)'];
  expect(found.map((name) => namesNumber(name, '102'))).toEqual([true, false, false, true, true]);
});

test('a sale pays the appointments of its lines, and those that its ticket was parked with', () => {
  const long = 'x'.repeat(101);
  const lines = [
    line('Termin T-1 — Schnitt', ref('1')),
    line('Umbenannt', ref('2')),
    line('Termin T-33'),
    line('Termin T-9', ref(long, 'T-9')),
  ];
  const remembered = [ref('1'), ref('33'), ref('3'), ref('4')];
  expect(appointmentRefsOfCart(lines, remembered).map(({ id }) => id)).toEqual(['1', '33']);
  expect(appointmentIdsForBooking(['1', '2', '3', '4', '5', '6'].map((id) => ref(id)))).toHaveLength(5);
});

test.each<[unknown, string, isOpen: boolean]>([
  [{ linked: true }, 'toast Termin T-1 ist als bezahlt verknüpft.', false],
  [{ linked: false, reason: 'already_linked' }, 'alert Termin T-1 war bereits', false],
  [{ linked: false, reason: 'line_missing' }, '', false],
  [{ linked: false, reason: 'timeout' }, 'toast Termin T-1 ist noch nicht verknüpft', true],
  [{ linked: false, reason: 'toString' }, 'alert Termin T-1 wurde nicht automatisch verknüpft (toString)', false],
  [{ linked: false }, 'alert Termin T-1 wurde nicht automatisch verknüpft (unknown)', false],
  [undefined, 'toast Termin T-1 ist noch nicht verknüpft', true],
])('the service says %j: %s', (link, said, isOpen) => {
  setPendingAppointmentCheckout({ ...ref('1'), ts: 0 });
  settleAppointmentLinks([ref('1')], { appointmentLinks: link ? [{ appointmentId: '1', ...(link as object) }] : [] });
  const { alerts, toasts } = useNoticeStore.getState();
  const texts = [...alerts.map(({ text }) => `alert ${text}`), ...toasts.map(({ text }) => `toast ${text}`)];
  expect(texts.join().slice(0, said.length || undefined)).toBe(said);
  expect(getPendingAppointmentCheckout() !== null).toBe(isOpen);
});

test('a failed link that no banner will offer again is told with its reason; an older service says nothing', () => {
  settleAppointmentLinks([ref('1')], { appointmentLinks: [] });
  expect(useNoticeStore.getState().alerts[0]?.text).toContain('(missing)');
  useNoticeStore.setState({ alerts: [] });
  settleAppointmentLinks([ref('1')], {});
  expect(useNoticeStore.getState().alerts).toEqual([]);
});
