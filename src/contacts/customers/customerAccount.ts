import { amountOf } from '../../money.ts';
import { type Fields, fieldsOf, filledText, recordsOf, textOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';

/** Somebody with an account at the service. */
export interface CustomerAccount {
  id: string;
  name: string;
  email: string | null;
  phone: string | null;
}

export interface AccountOrder {
  id: string;
  orderNumber: string;
  createdAt: string;
  status: string;
  totalCents: number;
}

/** What somebody has bought, and for how much. */
export interface AccountHistory {
  orders: AccountOrder[];
  totalSpentCents: number;
}

export const readAccounts = (list: unknown): CustomerAccount[] =>
  recordsOf(list)
    .map(({ id, name, email, phone }) => ({
      id: textOf(id),
      name: textOf(name) || '—',
      email: filledText(email),
      phone: filledText(phone),
    }))
    .filter(({ id }) => id);

const readOrder = ({ id, orderNumber, createdAt, status, totalCents }: Fields): AccountOrder => ({
  id: textOf(id),
  orderNumber: textOf(orderNumber),
  createdAt: textOf(createdAt),
  status: textOf(status),
  totalCents: amountOf(totalCents),
});

export async function fetchHistory({ id }: CustomerAccount): Promise<AccountHistory> {
  const answer = (await api.get(`/pos/customers/${encodeURIComponent(id)}/history`)).data;
  const { orders, totalSpentCents } = fieldsOf(answer);
  return { orders: recordsOf(orders).map(readOrder), totalSpentCents: amountOf(totalSpentCents) };
}
