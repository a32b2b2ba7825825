import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import { cashInDrawer } from '../sales/cash.ts';
import type { Shop } from '../shop.ts';
import { shiftReport } from './shiftReport.ts';
import type { StaffMember } from './staff.ts';

interface Break {
  startedAt: string;
  endedAt?: string;
  durationMin?: number;
  reason: string | null;
}

export interface Shift {
  id: string;
  staffId: string;
  staffName: string;
  startedAt: string;
  endedAt?: string;
  closingNote?: string | null;
  openingCashCents: number;
  closingCashCents?: number;
  /** What had to lie in the drawer when it was counted. */
  expectedCashCents?: number;
  breaks: Break[];
}

export function startShift(shop: Shop, staff: StaffMember, openingCashCents = 0): Shift {
  const startedAt = new Date(shop.now()).toISOString();
  const shift = { id: shop.id(), staffId: staff.id, staffName: staff.name, startedAt, openingCashCents, breaks: [] };
  shop.shifts.push(shift);
  return shift;
}

function endBreak({ breaks }: Shift, endedAt: string): Break | null {
  const open = breaks.find((one) => !one.endedAt);
  if (!open) return null;
  const durationMin = Math.round((Date.parse(endedAt) - Date.parse(open.startedAt)) / 60_000);
  return Object.assign(open, { endedAt, durationMin });
}

/** The close of the day sends everybody home, also out of a break. */
export function endAllShifts(shop: Shop, endedAt: string): void {
  for (const shift of shop.shifts.filter((one) => !one.endedAt)) {
    endBreak(shift, endedAt);
    shift.endedAt = endedAt;
  }
}

export function serveShifts(app: FastifyInstance, shop: Shop): void {
  const at = () => new Date(shop.now()).toISOString();
  const current = (staffId: string) => shop.shifts.find((shift) => shift.staffId === staffId && !shift.endedAt);
  /** A shift as the register keeps it, with the name in both places where it is looked for. */
  const record = ({ breaks: _breaks, ...shift }: Shift) => ({ ...shift, staff: { name: shift.staffName } });
  const mine = (staffId: string) => {
    const shift = current(staffId);
    if (!shift) throw new Refusal(409, 'no_open_shift');
    return shift;
  };

  app.get('/pos/shifts/current', ({ staff }, reply) => {
    const shift = current(staff.id);
    return shift ? record(shift) : reply.send();
  });
  app.post<{ Body: { openingCashCents?: number } }>('/pos/shifts/start', ({ staff, body }) => {
    const open = current(staff.id);
    if (open) throw new Refusal(409, 'shift_already_open', { shift: record(open) });
    if (shop.lock.lockReason === 'DAY_CLOSE') throw new Refusal(423, 'register_locked', { lockReason: 'DAY_CLOSE' });
    return record(startShift(shop, staff, body?.openingCashCents));
  });
  app.post<{ Body: { reason?: string | null } }>('/pos/shifts/break/start', ({ staff, body }) => {
    const { breaks } = mine(staff.id);
    if (breaks.some(({ endedAt }) => !endedAt)) throw new Refusal(409, 'break_already_open');
    const started = { startedAt: at(), reason: body?.reason ?? null };
    breaks.push(started);
    return started;
  });
  app.post('/pos/shifts/break/end', ({ staff }) => {
    const ended = endBreak(mine(staff.id), at());
    if (!ended) throw new Refusal(409, 'no_open_break');
    return ended;
  });
  app.post<{ Body: { closingCashCents?: number; closingNote?: string | null } }>(
    '/pos/shifts/end-and-print',
    ({ staff, body }) => {
      const shift = mine(staff.id);
      const closingCashCents = wholeNumber(body?.closingCashCents, 'closingCashCents');
      endBreak(shift, at());
      Object.assign(shift, {
        endedAt: at(),
        closingNote: body.closingNote ?? null,
        closingCashCents,
        expectedCashCents: cashInDrawer(shop),
      });
      return shiftReport(shop, shift);
    },
  );
  // A picture of the code must not clock anybody in tomorrow.
  app.get('/pos/timeclock/token', () => ({ token: `timeclock-${Math.floor(shop.now() / 5000)}` }));
  app.get('/pos/timeclock/entries', () => ({
    entries: shop.shifts.map(({ staffName, startedAt, endedAt }) => ({
      staffName,
      clockIn: startedAt,
      clockOut: endedAt ?? null,
    })),
  }));
  app.get<{ Params: { id: string } }>('/pos/shifts/:id/x-report', ({ params }) => {
    const shift = shop.shifts.find(({ id }) => id === params.id);
    if (!shift) throw new Refusal(404, 'shift_not_found');
    return shiftReport(shop, shift);
  });
}
