import { deviceModule } from './deviceModule.ts';

/** Draws rows of a printout as an image. */
export interface BonRenderer {
  /** Takes the JSON text of `{ width, rows }`, and answers, as Base64, the ESC/POS bytes that print them. */
  renderRows(json: string): Promise<{ base64: string }>;
}

export const bonRenderer = deviceModule<BonRenderer>('BonRenderer');
