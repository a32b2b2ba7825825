import { wholeCents } from '../money.ts';
import { type Fields, fieldsOf, filledText, recordsOf, textOf } from '../platform/outsideData.ts';
import { api } from '../service/api.ts';
import { statusOf } from '../service/apiFailure.ts';
import { answerOrFound, inWords, once } from '../service/openChoices.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { readOrder } from '../service/orders/readOrder.ts';
import { holderOf } from './balanceAccounts.ts';

/** What a guest runs up on a card, to be paid in the end. All of it is worked out by the service. */
export interface CustomerCardTab {
  id: string;
  cardUid: string;
  firstName: string;
  lastName: string;
  /** Open tickets on the card. */
  orderCount: number;
  totalCents: number;
  /** ISO time. */
  openedAt: string;
  /** The bill that was made of earlier tickets. */
  settledOrderId: string | null;
  orders: TabOrder[];
}

export interface TabOrder {
  id: string;
  ticketNumber: string;
  orderNumber: string;
  itemCount: number;
  totalCents: number;
}

const readTab = (tab: Fields): CustomerCardTab => ({
  id: textOf(tab.id),
  cardUid: textOf(tab.cardUid),
  firstName: textOf(tab.firstName),
  lastName: textOf(tab.lastName),
  orderCount: wholeCents(tab.orderCount),
  totalCents: wholeCents(tab.totalCents),
  openedAt: textOf(tab.openedAt),
  settledOrderId: filledText(tab.settledOrderId),
  orders: recordsOf(tab.orders).map((order) => ({
    id: textOf(order.id),
    ticketNumber: textOf(order.ticketNumber),
    orderNumber: textOf(order.orderNumber),
    itemCount: wholeCents(order.itemCount),
    totalCents: wholeCents(order.totalCents),
  })),
});

const PATH = '/pos/customer-cards';

export async function listCustomerCardTabs(status = 'OPEN'): Promise<CustomerCardTab[]> {
  const { data } = await api.get(PATH, { params: { status } });
  return recordsOf(data).map(readTab);
}

export const openCustomerCardTab = (
  cardUid: string,
  firstName: string,
  lastName: string,
  note?: string,
): Promise<CustomerCardTab> =>
  answerOrFound(
    api.post(PATH, { cardUid, firstName, lastName, note }).then(({ data }) => readTab(fieldsOf(data))),
    async () => {
      const tab = await findTabByCardUid(cardUid);
      return tab && holderOf(tab) === holderOf({ firstName, lastName }) ? tab : null;
    },
    'card_tab_already_open',
  );

/** The open tab of a card; null when there is none. */
export async function findTabByCardUid(uid: string): Promise<CustomerCardTab | null> {
  try {
    const { data } = await api.get(`${PATH}/by-uid/${encodeURIComponent(uid)}`);
    const tab = readTab(fieldsOf(data));
    return tab.id ? tab : null;
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}

export async function renameCustomerCardTab(
  tabId: string,
  firstName: string,
  lastName: string,
): Promise<CustomerCardTab> {
  const { data } = await api.put(`${PATH}/${tabId}`, { firstName, lastName });
  return readTab(fieldsOf(data));
}

/** One bill of all that is open on the card. Asked for again, the service answers the same bill. */
export async function billCustomerCardTab(tabId: string): Promise<{ bill: OrderRecord }> {
  const { data } = await api.post<{ bill?: OrderRecord } | null>(`${PATH}/${tabId}/bill`, {});
  const bill = readOrder(data?.bill);
  if (!bill) throw new Error('The service did not send the bill.');
  return { bill };
}

export interface WrittenOff {
  writtenOffCents: number;
  orderCount: number;
}

/** Gives up what is open on the card, once. Then the card has no tab any more. */
export function writeOffCustomerCardTab(tab: CustomerCardTab, pin: string, reason: string): Promise<WrittenOff> {
  const path = `${PATH}/${tab.id}/write-off`;
  const look = async () =>
    (await findTabByCardUid(tab.cardUid)) ? null : { writtenOffCents: tab.totalCents, orderCount: tab.orderCount };
  const send = async (headers: Record<string, string>) => {
    const { writtenOffCents, orderCount } = fieldsOf(
      (await inWords(api.post(path, { pin, reason }, { headers }))).data,
    );
    return { writtenOffCents: wholeCents(writtenOffCents), orderCount: wholeCents(orderCount) };
  };
  return answerOrFound(once(path, reason, { send, look }), look);
}
