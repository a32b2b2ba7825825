import { amountOf } from '../../money.ts';
import { fieldsOf, recordsOf, textOf } from '../../platform/outsideData.ts';
import { addressOf, fullNameOf } from '../posContact.ts';

export interface CallerContact {
  id: string;
  firstName: string;
  lastName: string;
  /** Of those who have no first and last name. */
  name: string;
  street: string;
  postalCode: string;
  city: string;
  email: string;
}

export interface CallerOrder {
  id: string;
  orderNumber: string;
  totalCents: number;
  createdAt: string;
}

/** Who calls, as far as the service knows. */
export interface CallerRecord {
  known: boolean;
  /** "contact": somebody in the card index; "follower": an account that follows the shop online. */
  matched: string;
  phone: string;
  contact: CallerContact;
  recentOrders: CallerOrder[];
}

const orderOf = (value: unknown): CallerOrder => {
  const { id, orderNumber, totalCents, createdAt } = fieldsOf(value);
  return {
    id: textOf(id),
    orderNumber: textOf(orderNumber),
    totalCents: amountOf(totalCents),
    createdAt: textOf(createdAt),
  };
};

export function callerContactOf(value: unknown): CallerContact {
  const { id, firstName, lastName, name, street, postalCode, city, email } = fieldsOf(value);
  return {
    id: textOf(id),
    firstName: textOf(firstName),
    lastName: textOf(lastName),
    name: textOf(name),
    street: textOf(street),
    postalCode: textOf(postalCode),
    city: textOf(city),
    email: textOf(email),
  };
}

/** Reads what the service says of a caller. Whoever it does not call known is an unknown caller with this number. */
export function readCaller(value: unknown, calledPhone = ''): CallerRecord {
  const { known, matched, phone, contact, recentOrders } = fieldsOf(value);
  return {
    known: known === true,
    matched: known === true ? textOf(matched) : '',
    phone: textOf(phone) || calledPhone,
    contact: callerContactOf(known === true ? contact : null),
    recentOrders: recordsOf(recentOrders).map(orderOf),
  };
}

/** The caller's id in the card index; empty for everybody else. */
export const contactIdOf = ({ matched, contact }: CallerRecord): string => (matched === 'contact' ? contact.id : '');

export const callerName = ({ contact, phone }: CallerRecord): string => fullNameOf(contact) || phone;

export const callerAddress = ({ contact }: CallerRecord): string => addressOf(contact);
