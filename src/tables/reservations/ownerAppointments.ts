/*
 * Reads the appointments booked for the given days from the owner's address, and writes a changed
 * status back there. What comes in passes through listIn and withIds, then withKinds reads each
 * record against APPOINTMENT. Nothing is kept between calls, so after a change of status the list
 * has to be fetched again to show it.
 */
import { type FieldKinds, listIn, withIds, withKinds } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import type { ReservationDays } from './reservationService.ts';

/** A booked appointment as the owner's address lists it. The register's own appointments are other records. */
export interface OwnerAppointment {
  id: string;
  serviceName?: string | null;
  staffName?: string | null;
  status?: string | null;
  customerName?: string | null;
  customerPhone?: string | null;
  date?: string | null;
  time?: string | null;
  durationMinutes?: number | null;
  priceCents?: number | null;
  notes?: string | null;
}

const APPOINTMENT: FieldKinds<OwnerAppointment> = {
  id: 'string',
  serviceName: 'string',
  staffName: 'string',
  status: 'string',
  customerName: 'string',
  customerPhone: 'string',
  date: 'string',
  time: 'string',
  durationMinutes: 'number',
  priceCents: 'number',
  notes: 'string',
};

/** Null where the location takes no appointments. */
export async function fetchOwnerAppointments(days: ReservationDays): Promise<OwnerAppointment[] | null> {
  try {
    const { data } = await api.get('/owner/appointments', { params: days });
    return withIds<OwnerAppointment>(listIn(data, 'appointments')).map((sent) => withKinds(sent, APPOINTMENT));
  } catch (error) {
    // A 403 or 404 becomes null, which a caller can tell from an empty list. An error without a
    // status counts as 0 here and is thrown on, as a 500 is.
    if ([403, 404].includes(statusOf(error) ?? 0)) return null;
    throw error;
  }
}

export async function setAppointmentStatus(id: string, status: string): Promise<void> {
  await api.put(`/owner/appointments/${encodeURIComponent(id)}/status`, { status });
}
