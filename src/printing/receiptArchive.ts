import { api } from '../service/api.ts';

/** A copy of a printed document for the service to keep. */
export interface ReceiptArchiveEntry {
  orderId?: string;
  dailyCloseId?: string;
  receiptType: 'BON' | 'GIFT' | 'STORNO' | 'X_REPORT' | 'Z_REPORT';
  receiptNumber: string;
  content: object;
  staffName: string;
}

/** Never fails: an entry that the service does not take is lost. */
export async function archiveReceipt(entry: ReceiptArchiveEntry): Promise<void> {
  try {
    await api.post('/pos/receipt-archive', entry);
  } catch (error) {
    console.warn('[PrinterManager] Archive failed (non-blocking):', error);
  }
}
