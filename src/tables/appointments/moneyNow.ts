import { APPOINTMENT_IDS_FIELD } from '../../cart/appointmentLinks.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { type Appointment, type AppointmentMoney, appointmentMoney } from './appointmentMoney.ts';

/** The sale that pays an appointment and waits for the service, which does not know of it yet. */
function waitingSaleOf({ id }: Appointment): string | undefined {
  const { queue, failed } = useOfflineQueueStore.getState();
  const pays = ({ data }: { data?: unknown }) => {
    const ids = fieldsOf(data)[APPOINTMENT_IDS_FIELD];
    return Array.isArray(ids) && ids.includes(id);
  };
  return [...queue, ...failed].find(pays)?.id;
}

/** How an appointment stands with its money, with what was taken here and is not in the books yet. */
export const moneyNow = (appointment: Appointment): AppointmentMoney =>
  appointmentMoney({ ...appointment, orderId: appointment.orderId || waitingSaleOf(appointment) || null });
