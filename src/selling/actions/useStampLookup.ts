import { useRef, useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { emailOfCustomer } from '../../loyalty/loyaltyCustomer.ts';
import { fetchStampProgress, type StampProgress } from '../../loyalty/stampProgress.ts';

const SHORTEST_EMAIL = 3;

/** The e-mail behind a customer number takes its place in the cart, unless something else stands there by now. */
async function emailOf(customer: string): Promise<string> {
  const typed = customer.trim();
  const email = await emailOfCustomer(typed);
  const { stampEmail, setStampEmail } = useCartStore.getState();
  if (email && email !== typed && stampEmail.trim() === typed) setStampEmail(email);
  return email;
}

async function findStamps(customer: string): Promise<StampProgress | null> {
  const email = await emailOf(customer);
  return email.length < SHORTEST_EMAIL ? null : fetchStampProgress(email);
}

/** The stamp card of the customer named in the cart's head. */
export function useStampLookup() {
  /** Of the customer looked up last; null without one. */
  const [progress, setProgress] = useState<StampProgress | null>(null);
  const newest = useRef(0);

  /** Looks up the stamps of a customer by e-mail or number. */
  async function lookupStamp(customer: string): Promise<void> {
    newest.current += 1;
    const lookup = newest.current;
    const found = await findStamps(customer).catch(() => null);
    if (lookup === newest.current) setProgress(found);
  }

  return { progress, lookupStamp };
}
