import { serviceNow } from '../../service/serviceClock.ts';
import type { CustomerCardTab } from '../customerCardTabs.ts';

const MINUTE_MS = 60_000;

/** How long a guest has been running up the bill: "45 min", "2 h 15 min". */
export function openFor({ openedAt }: Pick<CustomerCardTab, 'openedAt'>): string {
  const minutes = Math.max(0, Math.round((serviceNow() - Date.parse(openedAt)) / MINUTE_MS) || 0);
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h ${minutes % 60} min`;
}
