import { recordsOf, textOf, withPlainFields } from '../../platform/outsideData.ts';

/** What a repair and a special order have in common: something that the shop does for a customer until it is picked up. */
export interface Job {
  id: string;
  status: string;
  customerName: string;
  customerPhone?: string | null;
  createdAt?: string | null;
  /** The sale that has paid it. */
  orderId?: string | null;
  statusLog?: JobStep[];
}

/** It went home, or nobody wants it any more: nothing is done or paid for it from then on. */
export const isPast = ({ status }: Job): boolean => status === 'PICKED_UP' || status === 'CANCELLED';

export interface JobStep {
  status?: string;
  at?: string | null;
  createdAt?: string | null;
  /** Who did it. */
  by?: string | null;
}

/** A job as the service sent it. Its slips and its row are made of these texts: one that is missing is empty. */
export function readJob<Item extends Job>(sent: Item, further: readonly (keyof Item)[]): Item {
  const texts: readonly (keyof Item)[] = ['status', 'customerName', ...further];
  return {
    ...withPlainFields(sent),
    ...Object.fromEntries(texts.map((name) => [name, textOf(sent[name])])),
    statusLog: recordsOf(sent.statusLog).map(withPlainFields),
  };
}
