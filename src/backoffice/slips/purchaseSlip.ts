/*
 * Lays out the paper for goods bought from a private seller, as two copies in one printout. Each
 * copy runs through writeCopy, which writes head, seller, items with the total, and the legal
 * text; endCopy adds the barcode and cuts. Between these two steps the shop's copy gets its
 * signature lines. The functions write to one shared builder, so their order is the order on the
 * paper, and a style that is switched on stays until it is switched off.
 */
import type { Translate } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { slipTime } from './slipParts.ts';
import { wrap, writeIndented } from './wrap.ts';

const SIGNATURE = '_'.repeat(30);

interface SlipItem {
  description: string;
  /**
   * Put in lower case to find its text: GOLD looks up purchase_metal_gold.
   */
  metal: string;
  /** Per mille. */
  fineness: number;
  grossGrams: number;
  /**
   * Printed as given, with three decimals; it is not worked out from weight and fineness here.
   */
  fineGrams: number;
  /** Null where the amount was agreed. */
  pricePerGramCents?: number | null;
  amountCents: number;
  stones?: string | null;
}

export interface PurchaseReceipt {
  purchaseNumber: string;
  restaurantName: string;
  /** Of the business; printed where they are given. */
  restaurantAddress?: string | null;
  vatNumber?: string | null;
  sellerName: string;
  sellerAddress?: string | null;
  /** As it shall stand on the paper. */
  sellerBirthDate?: string | null;
  /**
   * Without it the line about verification is left out too, whatever idVerified says.
   */
  sellerIdText?: string | null;
  idVerified?: boolean;
  items: SlipItem[];
  /**
   * Printed as given and not added up from the items, so the caller has to keep both in step.
   */
  totalCents: number;
  currency: string;
  payoutMethod: string;
  payoutIban?: string | null;
  status: string;
  cancelReason?: string | null;
  notes?: string | null;
  /** Now when not given. */
  createdAt?: string | null;
  createdByName?: string | null;
  t: Translate;
}

const isCancelled = ({ status }: PurchaseReceipt): boolean => status === 'CANCELLED';

function writeHead(paper: PrintoutBuilder, purchase: PurchaseReceipt, titleKey: string): void {
  const { restaurantName, restaurantAddress, vatNumber, purchaseNumber, createdAt, createdByName, t } = purchase;
  paper.align('center');
  if (restaurantName) paper.boldLine(restaurantName);
  // An empty address wraps to no lines at all, so it needs no check of its own.
  for (const line of wrap(restaurantAddress ?? '')) paper.line(line);
  if (vatNumber) paper.line(`${t('receipt_vat_number')}: ${vatNumber}`);
  paper.feed().boldLine(t(titleKey));
  if (isCancelled(purchase)) paper.boldLine(t('purchase_status_cancelled'));
  // The number is the last centred line; everything from the date on stands at the left.
  paper.headline(purchaseNumber).align('left');
  paper.line(`${t('receipt_date')}: ${slipTime(createdAt)}`);
  if (createdByName) paper.line(`${t('purchase_recorded_by')}: ${createdByName}`);
  paper.separator();
}

function writeSeller(paper: PrintoutBuilder, purchase: PurchaseReceipt): void {
  const { sellerName, sellerAddress, sellerBirthDate, sellerIdText, idVerified, t } = purchase;
  paper.boldLine(`${t('purchase_seller')}:`).line(sellerName);
  for (const line of wrap(sellerAddress ?? '')) paper.line(line);
  if (sellerBirthDate) paper.line(`${t('purchase_birth_date')}: ${sellerBirthDate}`);
  if (sellerIdText) {
    paper.line(`${t('purchase_id_document')}: ${sellerIdText}`);
    // A missing idVerified counts as not verified.
    paper.line(`  ${t(idVerified ? 'purchase_id_verified' : 'purchase_id_not_verified')}`);
  }
  paper.separator();
}

function writeItem(paper: PrintoutBuilder, item: SlipItem, { t }: PurchaseReceipt, money: (cents: number) => string) {
  const { description, metal, fineness, grossGrams, fineGrams, pricePerGramCents, amountCents, stones } = item;
  for (const line of wrap(description)) paper.boldLine(line);
  const fine = `(${t('purchase_fine_short')} ${fineGrams.toFixed(3)} g)`;
  // For 10.5 g of gold at 750 this gives 750, then 10.50 g, then the fine weight of 7.875 g in
  // brackets.
  paper.line(`  ${t(`purchase_metal_${metal.toLowerCase()}`)} ${fineness}  ${grossGrams.toFixed(2)} g  ${fine}`);
  // Asks for null and undefined rather than for a falsy value, so a price of 0 is still printed as
  // a rate and not as negotiated.
  const isAgreed = pricePerGramCents === null || pricePerGramCents === undefined;
  const price = isAgreed ? t('purchase_negotiated') : `${t('purchase_rate_short')} ${money(pricePerGramCents)}/g`;
  paper.columns(`  ${price}`, money(amountCents));
  if (stones) writeIndented(paper, stones);
}

function writeItems(paper: PrintoutBuilder, purchase: PurchaseReceipt): void {
  const { items, totalCents, currency, payoutMethod, payoutIban, cancelReason, notes, t } = purchase;
  // Ties the currency to each amount once; writeItem is handed the same function, so items and
  // total look alike.
  const money = (cents: number): string => `${currency} ${formatFrancs(cents)}`;
  for (const item of items) writeItem(paper, item, purchase, money);
  paper.separator('=').doubleHeight(true).bold(true);
  paper.columns(t('purchase_total_payout'), money(totalCents));
  // Height and bold are switched off before the closing separator; otherwise the rest of the copy
  // would be printed large.
  paper.doubleHeight(false).bold(false).separator('=');
  // Whatever is not CASH reads as paid by bank, while the IBAN below needs exactly BANK and a
  // given number.
  paper.line(t(payoutMethod === 'CASH' ? 'purchase_payout_cash_done' : 'purchase_payout_bank_done'));
  if (payoutMethod === 'BANK' && payoutIban) paper.line(`IBAN: ${payoutIban}`);
  // A reason without the cancelled status is not printed.
  if (isCancelled(purchase) && cancelReason) paper.line(`${t('purchase_cancel_reason')}: ${cancelReason}`);
  if (notes) {
    paper.feed();
    for (const line of wrap(`${t('purchase_notes')}: ${notes}`)) paper.line(line);
  }
}

/**
 * Stops before the barcode and the cut, which leaves room for the signature on the shop's copy.
 */
function writeCopy(paper: PrintoutBuilder, purchase: PurchaseReceipt, titleKey: string): void {
  writeHead(paper, purchase, titleKey);
  writeSeller(paper, purchase);
  writeItems(paper, purchase);
  paper.feed();
  for (const line of wrap(purchase.t('purchase_legal_text'))) paper.line(line);
  paper.feed();
}

/**
 * The feed brings the last line past the knife before the cut. Alignment is set back to the left
 * for whatever follows.
 */
const endCopy = (paper: PrintoutBuilder, { purchaseNumber }: PurchaseReceipt) =>
  paper.align('center').barcode(purchaseNumber).line(purchaseNumber).align('left').feed(3).cut();

/** What the seller takes along, and the shop's copy, which the seller signs. */
export function buildPurchaseReceipt(purchase: PurchaseReceipt): PrintoutBuilder {
  const { t } = purchase;
  // Started once for both copies, so they reach the printer together in one job, with a cut after
  // each.
  const paper = new PrintoutBuilder().init();
  writeCopy(paper, purchase, 'purchase_receipt_title');
  endCopy(paper, purchase);
  writeCopy(paper, purchase, 'purchase_receipt_shop_copy');
  // Only this copy is signed. The three empty lines above the rule leave space for the hand.
  paper.line(t('purchase_signature_hint')).feed(3).line(SIGNATURE).line(t('purchase_signature_seller')).feed();
  endCopy(paper, purchase);
  return paper;
}
