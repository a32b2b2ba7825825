import type { OrderRecord } from '../../../service/orders/orderRecord.ts';
import type { CardRefundStep } from '../refundPlan.ts';

/** How one card's refund ended. */
export type StepResult =
  | { ok: true }
  | {
      ok: false;
      /** Absent where everything has been told. */
      message?: string;
      /** Money may have moved: nothing may be booked or paid out before somebody has looked at the terminal. */
      indeterminate: boolean;
    };

/** What the steps of one refund share. */
export interface CardRefundRun {
  order: Pick<OrderRecord, 'id' | 'orderNumber'>;
  /** The service knows which cards get how much back. */
  planned: boolean;
  /** Units that earlier refunds have taken back: part of the names by which PostFinance knows a refund. */
  refundedUnits: number;
  /** A maker has accepted a refund and carries it out later. */
  isScheduled: boolean;
  /** The payment whose refund was tried before, and nobody knows for sure what became of it. */
  triedBefore: string | undefined;
  /** No terminal can tell that, only staff who have looked at its receipts. */
  saidByStaff: boolean;
  /** Has to agree right before a terminal may move money. */
  mayMove: (step: CardRefundStep, key: string) => Promise<boolean>;
  /** Nothing moved after all. */
  nothingMoved: () => void;
  /** Notes that money has gone back: by what the terminal and what the register call the refund. */
  note: (step: CardRefundStep, reference: string, key: string) => Promise<void>;
}

export const failed = (message: string, indeterminate = false): StepResult => ({ ok: false, message, indeterminate });
