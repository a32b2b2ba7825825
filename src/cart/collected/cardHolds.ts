import { textOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import type { PaymentLeg } from './paymentLegs.ts';

/** Gives the amount held on a customer card back to it. */
export async function releaseCardHold(holdId: string, note: string): Promise<void> {
  const release = () => api.post(`/pos/customer-card-holds/${encodeURIComponent(holdId)}/release`, { note });
  // Anybody on the way may say yes without a word. Once it is done, asking again changes nothing.
  if ((await release()).data === null) await release();
}

/** Whether nothing is held any more: released now, gone already, or used up by a sale. */
export const isReleased = (release: Promise<unknown>): Promise<boolean> =>
  release.then(
    () => true,
    (error) => [404, 409].includes(statusOf(error) ?? 0),
  );

/** What is held on cards for these parts of a payment. */
export const cardLegHoldIds = (legs: readonly PaymentLeg[] | null | undefined): string[] =>
  Array.isArray(legs) ? legs.map(({ customerCard }) => textOf(customerCard?.holdId)).filter(Boolean) : [];

/** Releases the holds of these legs, one after the other. The answer names those that still stand. */
export async function releaseCardLegHolds(
  legs: readonly PaymentLeg[],
  release: (holdId: string) => Promise<unknown>,
): Promise<string[]> {
  const standing: string[] = [];
  for (const holdId of cardLegHoldIds(legs)) if (!(await isReleased(release(holdId)))) standing.push(holdId);
  return standing;
}
