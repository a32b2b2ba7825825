import { create } from 'zustand';

/** Who brought the goods back: only what was filled in. */
export type StornoCustomer = Partial<Record<'firstName' | 'lastName' | 'address' | 'phone' | 'email', string>>;

export interface StornoCustomerAnswer {
  cancelled: boolean;
  customer?: StornoCustomer | undefined;
}

interface Question {
  /** Set while the form is asked for. */
  answer: ((answer: StornoCustomerAnswer) => void) | null;
  /** A screen is there that shows the form. */
  isShown: boolean;
}

export const useStornoCustomerStore = create<Question>(() => ({ answer: null, isShown: false }));

export function answerStornoCustomer(given: StornoCustomerAnswer): void {
  const { answer } = useStornoCustomerStore.getState();
  useStornoCustomerStore.setState({ answer: null });
  answer?.(given);
}

/** Asks for the customer's data; without a screen that could ask, nobody has agreed to anything. */
export function askStornoCustomer(): Promise<StornoCustomerAnswer> {
  answerStornoCustomer({ cancelled: true });
  if (!useStornoCustomerStore.getState().isShown) return Promise.resolve({ cancelled: true });
  return new Promise((answer) => useStornoCustomerStore.setState({ answer }));
}

/** Called by the screen that shows the form; what it answers with is called when the screen goes, and the form with it. */
export function showsStornoCustomer(): () => void {
  useStornoCustomerStore.setState({ isShown: true });
  return () => {
    useStornoCustomerStore.setState({ isShown: false });
    answerStornoCustomer({ cancelled: true });
  };
}
