import { agreeing, loadTicket, takeMoney, turnToGuest } from '../people/cashier.ts';
import { several } from '../people/sale.ts';
import type { World } from '../register/world.ts';
import type { Till } from '../till.ts';
import type { Story } from '../trial.ts';

interface Customer {
  id: string;
  /** Of the appointment. */
  number: string;
  totalCents: number;
  /** Paid when it was booked. */
  onlineCents: number;
}

/**
 * Customers of a hairdresser pay what is left of their appointments, some of them after it was parked for a while.
 * Whatever happens to the register, each pays once, and the appointment knows its sale.
 */
export function bookedServices(world: World): Story {
  const customers = several(world, 1, 3, () => world.between(10, 200) * 100).map(
    (totalCents, index): Customer => ({
      id: `booked-${index}`,
      // Each is a part of the next one.
      number: `T-${'1234'.slice(0, index + 2)}`,
      totalCents,
      onlineCents: world.chance(0.5) ? world.between(1, 9) * 100 : 0,
    }),
  );
  /** A parked ticket no longer knows its appointment once the register has died. */
  const parked = new Set<string>();

  const bookingOf = ({ shop }: Till, { id }: Customer) =>
    shop.appointments.find((appointment) => appointment.id === id);

  const salesOf = ({ shop }: Till, { number }: Customer) =>
    shop.orders.filter(({ items }) => items.some(({ productName }) => productName.split(' ').includes(number)));

  const serve = async (
    till: Till,
    customer: Customer,
    visit: ReturnType<Till['register']['createAppointmentsVisit']>,
  ) => {
    const { register } = till;
    const [ticket] = salesOf(till, customer);
    if (ticket) {
      if (ticket.ticketStatus !== 'SAVED' || !(await loadTicket(till, ticket.id))) return;
    } else {
      await visit.load();
      const listed = visit.store.getState().appointments.find(({ id }) => id === customer.id);
      if (!listed) return;
      // Restless hands.
      const taps = [1, 2].map(() => register.checkOutAppointment(listed, visit, () => {}));
      await agreeing(till, Promise.all(taps));
    }
    if (!register.useCartStore.getState().items.length) return;
    if (!ticket && world.chance(0.3)) {
      parked.add(customer.id);
      await register.handleSaveAsTicket();
    } else
      await takeMoney(
        till,
        [{ way: 'pay-cash' }],
        () => {},
        () => {},
      );
  };

  return {
    // A payment that was sent from the queue must not wait there again after a kill.
    needsRoom: true,

    async live(till) {
      const { register, shop } = till;
      shop.features.businessMode = 'service';
      await register.useOfflineQueueStore.getState().load();
      for (const customer of customers) {
        const { id, number: appointmentNumber, totalCents, onlineCents } = customer;
        if (!bookingOf(till, customer))
          shop.appointments.push({
            id,
            appointmentNumber,
            status: 'CONFIRMED',
            at: shop.now(),
            durationMinutes: 30,
            customerName: id,
            customerPhone: '',
            service: 'Schnitt',
            staff: 'Lea',
            totalCents,
            onlineAmountCents: onlineCents,
          });
        const isPaid = () => salesOf(till, customer).some(({ paymentStatus }) => paymentStatus === 'BEZAHLT');
        while (!isPaid()) {
          if (!(await turnToGuest(till)) || isPaid()) continue;
          // They come on their day.
          Object.assign(bookingOf(till, customer) ?? {}, { at: shop.now() });
          const visit = register.createAppointmentsVisit();
          const leave = visit.open();
          await serve(till, customer, visit);
          leave();
        }
      }
    },

    check(till) {
      for (const customer of customers) {
        const { id, number, totalCents, onlineCents } = customer;
        const [sale, ...more] = salesOf(till, customer);
        if (!sale || more.length) throw new Error(`${number} was sold ${sale ? more.length + 1 : 0} times.`);
        if (sale.totalCents !== totalCents - onlineCents)
          throw new Error(`${number} cost ${sale.totalCents} of ${totalCents} with ${onlineCents} paid before.`);
        const linkedTo = bookingOf(till, customer)?.orderId;
        if (linkedTo !== sale.id && !(linkedTo === undefined && parked.has(id)))
          throw new Error(`${number} was paid with ${sale.id}, and is linked to ${linkedTo}.`);
      }
    },
  };
}
