import { type FieldKinds, recordsOf, withKinds } from '../platform/outsideData.ts';

/** Somebody in the shop's card index: a private customer, known by the phone number. */
export interface PosContact {
  /** The service's; absent before the first save. */
  id?: string;
  firstName?: string | null;
  lastName?: string;
  /** Older records carry one name in place of first and last name. */
  name?: string;
  phone?: string;
  /** The number in the form in which numbers are compared. */
  phoneE164?: string;
  street?: string | null;
  postalCode?: string | null;
  city?: string | null;
  email?: string | null;
  notes?: string | null;
}

const KINDS: FieldKinds<PosContact> = {
  id: 'string',
  firstName: 'string',
  lastName: 'string',
  name: 'string',
  phone: 'string',
  phoneE164: 'string',
  street: 'string',
  postalCode: 'string',
  city: 'string',
  email: 'string',
  notes: 'string',
};

/** Contacts as the service sends them, some with numbers where they are shown and edited as text. */
export const readContacts = (list: unknown): PosContact[] =>
  recordsOf(list).map((contact) => withKinds<PosContact>(contact, KINDS));

type Named = Pick<PosContact, 'firstName' | 'lastName' | 'name'>;
type Located = Pick<PosContact, 'street' | 'postalCode' | 'city'>;

const joined = (parts: unknown[], by: string): string => parts.filter(Boolean).join(by);

export const contactPhone = ({ phone, phoneE164 }: PosContact): string => phone || phoneE164 || '';

/** First and last name, else the one name of older records; empty without any. */
export const fullNameOf = ({ firstName, lastName, name }: Named): string =>
  joined([firstName, lastName], ' ') || name || '';

/** How the contact is called on screen; whoever has no name goes by the number. */
export const contactName = (contact: PosContact): string => fullNameOf(contact) || contactPhone(contact);

/** "Bernstrasse 114, 3360 Herzogenbuchsee", as far as it is known. */
export const addressOf = ({ street, postalCode, city }: Located): string =>
  joined([street, joined([postalCode, city], ' ')], ', ');
