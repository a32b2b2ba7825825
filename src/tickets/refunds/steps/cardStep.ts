import type { OrderRecord } from '../../../service/orders/orderRecord.ts';
import type { NexiConfig } from '../../../terminals/nexi/nexiConfig.ts';
import type { CardRefundStep } from '../refundPlan.ts';
import { text } from '../refundTalk.ts';

/** How one card's refund ended. */
export type StepResult =
  | { ok: true }
  | {
      ok: false;
      message?: string;
      /** Money may have moved: nothing may be booked or paid out before somebody has looked at the terminal. */
      indeterminate: boolean;
      /** It has told everything itself. */
      shown?: boolean;
    };

/**
 * Notes that money has gone back: by what the terminal and what the register call the refund. What is stored right after
 * the call, without waiting, reaches the disk in the same step.
 */
export type NoteRefunded = (reference: string, key: string) => Promise<void>;

/** What the steps of one refund share. */
export interface CardRefundRun {
  order: Pick<OrderRecord, 'id' | 'orderNumber'>;
  /** The service knows which cards get how much back. */
  planned: boolean;
  /** Units that earlier refunds have taken back: part of the names by which PostFinance knows a refund. */
  refundedUnits: number;
  nexi?: NexiConfig;
  /** Address of the Worldline terminal. */
  worldline?: string;
  /** PostFinance has accepted a refund and carries it out later. */
  isScheduled: boolean;
  /** The payment whose refund was tried before, and nobody knows for sure what became of it. */
  triedBefore: string | undefined;
  /** Has to agree right before a terminal may move money. */
  mayMove: (step: CardRefundStep, key: string) => Promise<boolean>;
  /** Nothing moved after all. */
  nothingMoved: () => void;
}

export const failed = (message: string, indeterminate = false): StepResult => ({ ok: false, message, indeterminate });

/** The device could not note what the terminal was about to do. */
export const notStored = (): StepResult => failed(`${text('save_failed')}. ${text('refund_not_booked')}`);
