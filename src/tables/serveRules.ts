import type { Translate } from '../i18n/languageStore.ts';

/** Who serves a table or ticket, as the service tells it. */
export interface ServeState {
  canServe: boolean;
  servedById?: string | null;
  servedByName?: string | null;
  servedByMe?: boolean;
  tableNumber?: string | null;
}

/** The ticket in the cart when somebody else serves it; null else. Nobody is asked yet. */
export const findLoadedTicketServeBlock = async (): Promise<ServeState | null> => null;

/** Says who serves the table or ticket. Not needed as long as nobody is found. */
export function alertServedByOther(_t: Translate, _state: ServeState, _context?: { cartKept?: boolean }): void {}
