/** What waits for somebody, by kind. */
export interface Waiting {
  orders: number;
  parkedTickets: number;
  unreadChats: number;
  newReservations: number;
  waitlist: number;
}

export interface NavBadge {
  count: number;
  /** "attention": a person waits for an answer. */
  kind: 'count' | 'attention' | 'waitlist';
}

/** The count that an entry of the sidebar carries; none while nothing waits. */
export function navBadge(
  key: string,
  { orders, parkedTickets, unreadChats, newReservations, waitlist }: Waiting,
): NavBadge | undefined {
  const badges: Record<string, NavBadge> = {
    Orders: { count: orders, kind: 'count' },
    Tickets: { count: parkedTickets, kind: 'count' },
    Messages: { count: unreadChats, kind: 'attention' },
    Reservations:
      newReservations > 0 ? { count: newReservations, kind: 'attention' } : { count: waitlist, kind: 'waitlist' },
  };
  const badge = badges[key];
  return badge && badge.count > 0 ? badge : undefined;
}
