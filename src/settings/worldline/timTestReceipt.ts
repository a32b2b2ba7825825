import { now } from '../../platform/clock.ts';
import type { TimTransaction } from '../../platform/modules/worldlineTim.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';

/** Proves on paper what the terminal did. */
export function buildTimTestReceipt(result: TimTransaction): Uint8Array {
  const { sixTrxRefNum, authCode, approved, committed, accountNumber } = result;
  const paper = new PrintoutBuilder()
    .init()
    .align('center')
    .boldLine('Worldline TIM — Beleg (Beweis)')
    .line(new Date(now()).toLocaleString('de-CH'))
    .separator('=')
    .align('left');
  if (sixTrxRefNum) paper.line(`sixTrxRefNum: ${sixTrxRefNum}`);
  if (authCode) paper.line(`AuthCode: ${authCode}`);
  paper.line(`approved: ${approved}   committed: ${committed}`);
  if (accountNumber) paper.line(`Karte: ${accountNumber}`);
  for (const [title, receipt] of [
    ['HÄNDLERBELEG', result.merchantReceipt],
    ['KUNDENBELEG', result.cardholderReceipt],
  ]) {
    if (!receipt) continue;
    paper
      .separator('-')
      .align('center')
      .boldLine(title ?? '')
      .align('left');
    for (const line of receipt.split(/\r?\n/)) paper.line(line);
  }
  return paper.feed(4).cut().toBuffer();
}
