import { createStore } from 'zustand';
import { type CallerContact, readCaller } from '../../../contacts/callers/callerRecord.ts';
import { after, type Stop } from '../../../platform/clock.ts';
import { api } from '../../../service/api.ts';
import { withChosen } from '../../chosenFields.ts';

/** What can be typed of a customer. */
export interface CustomerFields {
  customerName: string;
  phone: string;
  email: string;
  street: string;
  postalCode: string;
  city: string;
}

const LOOK_UP_AFTER_MS = 450;
const FEWEST_DIGITS = 8;

/** Whether mail can go there: something, one "@", and behind it a point with at least two letters after it. */
export const isValidEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(text.trim());

/** How a known customer is called. */
export const knownName = ({ firstName, lastName, name }: CallerContact): string =>
  [firstName, lastName || name].filter(Boolean).join(' ');

export type CustomerForm = ReturnType<typeof createCustomerForm>;

/** Who brings or orders something. A known number brings the rest along, if somebody wants that. */
export function createCustomerForm() {
  const store = createStore<{ fields: CustomerFields; known: CallerContact | null }>(() => ({
    fields: { customerName: '', phone: '', email: '', street: '', postalCode: '', city: '' },
    known: null,
  }));
  const { getState, setState } = store;
  let isOpen = false;
  /** What the customer chosen last has brought along. */
  let brought: Omit<CustomerFields, 'phone'> | undefined;
  let stopWaiting: Stop = () => {};

  const type = (name: keyof CustomerFields, value: string): void =>
    setState(({ fields }) => ({ fields: { ...fields, [name]: value } }));

  async function lookUp(phone: string): Promise<void> {
    try {
      const { data } = await api.get(`/pos/caller/resolve?phone=${encodeURIComponent(phone.trim())}`);
      const { known, contact } = readCaller(data);
      if (known && isOpen && getState().fields.phone === phone) setState({ known: contact });
    } catch {
      // Then the customer says the name.
    }
  }

  return {
    store,
    type,
    typePhone: (phone: string): void => {
      type('phone', phone);
      setState({ known: null });
      stopWaiting();
      if (phone.replace(/\D/g, '').length >= FEWEST_DIGITS)
        stopWaiting = after(LOOK_UP_AFTER_MS, () => void lookUp(phone));
    },
    /** Takes over what is known; what was typed stays where it is not. But nobody gets the address of another customer. */
    applyKnown: (): void => {
      const { known, fields } = getState();
      if (!known) return;
      const { email, street, postalCode, city } = known;
      const found = { customerName: knownName(known), email, street, postalCode, city };
      setState({ fields: { ...fields, ...withChosen(fields, found, brought) }, known: null });
      brought = found;
    },
    /** The form is shown; the answer is called when it is no longer. */
    open: (): Stop => {
      isOpen = true;
      return () => {
        isOpen = false;
        stopWaiting();
      };
    },

    /** Labels of what has to be there and is not. */
    missing: (): string[] => {
      const { customerName, email } = getState().fields;
      return [...(customerName.trim() ? [] : ['repair_customer']), ...(isValidEmail(email) ? [] : ['repair_email'])];
    },
    body: () => {
      const { customerName, phone, email, street, postalCode, city } = getState().fields;
      const number = phone.trim() || undefined;
      return {
        customerName: customerName.trim(),
        customerPhone: number,
        phone: number,
        customerEmail: email.trim().toLowerCase(),
        street: street.trim() || undefined,
        postalCode: postalCode.trim() || undefined,
        city: city.trim() || undefined,
      };
    },
  };
}
