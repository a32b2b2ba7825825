import { useRef, useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { customerNotFound, emailOfCustomer } from '../../loyalty/loyaltyCustomer.ts';
import { fetchStampProgress, type StampProgress } from '../../loyalty/stampProgress.ts';
import { showToast } from '../../platform/notices.ts';

const SHORTEST_EMAIL = 3;

/** The e-mail behind a customer number takes its place in the cart, unless something else stands there by now. */
async function emailOf(typed: string, onUnknown: (error: unknown) => void): Promise<string> {
  const isCurrent = () => useCartStore.getState().stampEmail.trim() === typed;
  try {
    const email = await emailOfCustomer(typed);
    if (email && email !== typed && isCurrent()) useCartStore.getState().setStampEmail(email);
    return email;
  } catch (error) {
    if (isCurrent()) onUnknown(error);
    return '';
  }
}

/** The stamp card of the customer named in the cart's head: the next guest must not get what this one has earned. */
export function useStampLookup() {
  /** Of the customer looked up last. */
  const [found, setFound] = useState<{ email: string; progress: StampProgress | null }>();
  const isNamed = useCartStore(({ stampEmail }) => stampEmail.trim() === found?.email);
  const newest = useRef(0);
  const unknown = useRef('');

  /** Enter looks a number up, and leaving the field once more: that nobody has it is said once. */
  function tellUnknown(typed: string, error: unknown): void {
    if (unknown.current !== typed) showToast(customerNotFound(typed, error));
    unknown.current = typed;
  }

  /** Looks up the stamps of a customer by e-mail or number. */
  async function lookupStamp(customer: string): Promise<void> {
    newest.current += 1;
    const lookup = newest.current;
    const typed = customer.trim();
    if (!typed) unknown.current = '';
    const email = await emailOf(typed, (error) => tellUnknown(typed, error));
    const progress = email.length < SHORTEST_EMAIL ? null : await fetchStampProgress(email).catch(() => null);
    if (lookup === newest.current) setFound({ email, progress });
  }

  return { progress: isNamed ? found?.progress : null, lookupStamp };
}
