import { createStore } from 'zustand';
import { clockTime } from '../../i18n/clockTime.ts';
import { localDay } from '../../platform/localDay.ts';
import { fieldsOf, recordsOf, textOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { createLoadedList } from '../../service/loadedList.ts';
import { dayFromToday } from '../../service/serviceClock.ts';

/** A call that the service has noted. */
export interface CallerEvent {
  id: string;
  phone: string;
  /** "contact", "follower", or anything else for somebody unknown. */
  matched: string;
  firstName: string;
  lastName: string;
  city: string;
  createdAt: string;
}

async function fetchEvents(): Promise<CallerEvent[]> {
  const { data } = await api.get('/pos/caller/events');
  return recordsOf(fieldsOf(data).events)
    .filter(({ phone }) => phone)
    .map(({ id, phone, matched, contact, createdAt }) => {
      const { firstName, lastName, city } = fieldsOf(contact);
      return {
        id: textOf(id),
        phone: textOf(phone),
        matched: textOf(matched),
        firstName: textOf(firstName),
        lastName: textOf(lastName),
        city: textOf(city),
        createdAt: textOf(createdAt),
      };
    });
}

/** "18:42" today, "31.12. 18:42" on any other day; nothing for what is no time. */
export function callTime(createdAt: string): string {
  const time = new Date(createdAt);
  if (Number.isNaN(time.getTime())) return '';
  const clock = clockTime(time);
  if (localDay(time) === dayFromToday()) return clock;
  return `${time.toLocaleDateString('de-CH', { day: '2-digit', month: '2-digit' })} ${clock}`;
}

/** The last calls, for one visit of their screen. They change only when somebody asks for them again. */
export function createCallerList() {
  const calls = createLoadedList<CallerEvent>();
  const store = createStore(() => ({ refreshing: false, isMissing: false }));
  /** Older services know nothing of calls. */
  const noteMissing = (error: unknown) => {
    if (statusOf(error) === 404) store.setState({ isMissing: true });
  };
  return {
    calls: calls.store,
    store,
    load: () => calls.load(fetchEvents).catch(noteMissing),
    refresh: async () => {
      store.setState({ refreshing: true });
      await calls.repeat(fetchEvents).catch(noteMissing);
      store.setState({ refreshing: false });
    },
  };
}
