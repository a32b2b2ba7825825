import { clockTime } from '../../i18n/clockTime.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { shortDay } from '../../i18n/shortDay.ts';
import { amountOf } from '../../money.ts';
import { localDay } from '../../platform/localDay.ts';
import { showToast } from '../../platform/notices.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { storedTable } from '../../platform/storedValues.ts';
import { api, currentLocationId } from '../api.ts';
import { isSilence } from '../apiFailure.ts';
import { dayFromToday, serviceNow } from '../serviceClock.ts';
import type { OrderRecord } from './orderRecord.ts';
import { useOrdersStore } from './ordersStore.ts';
import { readOrder, readOrders } from './readOrder.ts';

/*
 * The open tickets stay on the disk as the register heard of them last, so that a restaurant can cash its tables while the
 * service is out of reach, also after a restart.
 */

interface Known {
  at: number;
  tickets: readonly OrderRecord[];
}

/** For each location. */
const known = storedTable<Known>('pos_open_tickets_v1', (stored) => {
  const { at, tickets } = fieldsOf(stored);
  return { at: amountOf(at), tickets: readOrders(tickets) };
});
const here = (): string => currentLocationId() ?? '';

export const isOpenTicket = ({ ticketStatus }: OrderRecord): boolean => ticketStatus === 'SAVED';

/** Keeps what the register hears of open tickets, until the answer is called. */
export function keepOpenTickets(): () => void {
  return useOrdersStore.subscribe(({ posOrders }, { posOrders: before }) => {
    // Emptied for another location, the list says nothing of tickets.
    if (posOrders === before || posOrders === useOrdersStore.getInitialState().posOrders) return;
    const [tickets, earlier] = [posOrders.filter(isOpenTicket), before.filter(isOpenTicket)];
    if (tickets.length === earlier.length && tickets.every((ticket, at) => ticket === earlier[at])) return;
    void known.change((all) => ({ ...all, [here()]: { at: serviceNow(), tickets } }));
  });
}

/** The open tickets as the register knew them last, and when that was. */
export async function lastOpenTickets(): Promise<Known> {
  return (await known.read().catch(known.current))[here()] ?? { at: 0, tickets: [] };
}

/** From when the last known tickets are, for staff; nothing where the register knows of none. */
export async function lastKnownText(): Promise<string> {
  const { at } = await lastOpenTickets();
  const date = new Date(at);
  const isToday = localDay(date) === dayFromToday();
  const time = isToday ? clockTime(at) : `${shortDay(date)} ${clockTime(at)}`;
  return at ? useLanguageStore.getState().t('as_last_known', { time }) : '';
}

/** A ticket as the service has it. While that is out of reach: as the register knew it last, which staff read. */
export async function readTicketNow(id: string): Promise<OrderRecord | null> {
  const { language } = useLanguageStore.getState();
  try {
    const { data } = await api.get<OrderRecord>(`/pos/orders/${encodeURIComponent(id)}`, {
      params: { lang: language },
    });
    return readOrder(data) ?? null;
  } catch (error) {
    const { tickets } = await lastOpenTickets();
    const ticket = isSilence(error) && tickets.find((each) => each.id === id);
    if (!ticket) throw error;
    showToast(await lastKnownText(), { long: true });
    return ticket;
  }
}
