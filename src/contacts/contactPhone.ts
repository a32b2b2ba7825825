import { type PosContact, readContacts } from './posContact.ts';

/*
 * Contacts are known by their phone number. Numbers are compared in one form only: "+", the country's code, and the rest
 * without anything between the digits.
 */

const SWITZERLAND = '+41';

/** The number in its one form; null when it is none. */
export function normalizeContactPhone(value: unknown, prefix = SWITZERLAND): string | null {
  // The zero of "+41 (0)79" is not dialled from abroad; that of "(079)" is part of the number.
  const digits = String(value ?? '')
    .replaceAll('(0)', '')
    .replace(/[\s\-./()]/g, '');
  if (!digits) return null;
  const number = withCountry(digits, prefix);
  return /^\+\d{8,15}$/.test(number) ? number : null;
}

function withCountry(digits: string, prefix: string): string {
  if (digits.startsWith('00')) return `+${digits.slice(2)}`;
  if (digits.startsWith('0')) return prefix + digits.slice(1);
  if (digits.startsWith('+')) return digits;
  return digits.startsWith(prefix.slice(1)) ? `+${digits}` : prefix + digits;
}

export const looksLikePhone = (text: string | null | undefined): boolean => normalizeContactPhone(text) !== null;

/** Whether both are one caller's. What is no number, such as a name from an adapter, is compared as it stands. */
export const isSamePhone = (one: string, other: string): boolean =>
  (normalizeContactPhone(one) ?? one) === (normalizeContactPhone(other) ?? other);

/** The first contact of the list with this number. */
export function findSamePhoneContact(contacts: unknown, phone: string): PosContact | null {
  const wanted = normalizeContactPhone(phone);
  if (!wanted) return null;
  const isSame = ({ phoneE164, phone: own }: PosContact) => normalizeContactPhone(phoneE164 || own) === wanted;
  return readContacts(contacts).find(isSame) ?? null;
}

const ERROR_KEYS: Readonly<Record<string, string>> = {
  invalid_phone: 'contact_err_invalid_phone',
  lastname_required: 'phone_customer_lastname_required',
  invalid_email: 'contact_err_invalid_email',
  phone_already_exists: 'contact_err_phone_exists',
};

/** The text for the service's word on a contact that it refuses; null for a word that the register does not know. */
export const contactErrorKey = (code: string | null | undefined): string | null =>
  code && Object.hasOwn(ERROR_KEYS, code) ? (ERROR_KEYS[code] ?? null) : null;
