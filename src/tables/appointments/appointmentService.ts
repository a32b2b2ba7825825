import { fieldsOf, listIn, textOf, withIds, withPlainFields } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import type { Appointment } from './appointmentMoney.ts';

const readAppointment = (sent: Appointment): Appointment => ({
  ...withPlainFields(sent),
  appointmentNumber: textOf(sent.appointmentNumber),
  service: withPlainFields(fieldsOf(sent.service)),
  staffMember: withPlainFields(fieldsOf(sent.staffMember)),
});

/** The appointments of a day such as "2026-03-07". */
export async function fetchAppointments(date: string, timeout?: number): Promise<Appointment[]> {
  const { data } = await api.get('/pos/appointments', { params: { date }, ...(timeout && { timeout }) });
  return withIds<Appointment>(listIn(data, 'appointments')).map(readAppointment);
}

/** The service then takes the appointment for paid. */
export async function linkToOrder(appointmentId: string, orderId: string): Promise<void> {
  await api.put(`/pos/appointments/${encodeURIComponent(appointmentId)}/link-order`, { orderId });
}
