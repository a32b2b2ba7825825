import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintDay, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { CURRENCY } from '../../money.ts';
import { printSlip, slipBusinessName } from '../slips/printSlip.ts';
import { buildPurchaseReceipt } from '../slips/purchaseSlip.ts';
import { idTypeKey, type MetalPrices, type Purchase, pricePaid, sellerAddressOf } from './purchase.ts';

/** Prints the seller's copy and the shop's. Should it fail, the purchase is booked all the same, and can be printed again. */
export async function printPurchase(purchase: Purchase, metalPrices: MetalPrices | null): Promise<void> {
  const { tPrint } = useLanguageStore.getState();
  const { sellerIdType, sellerIdNumber, sellerIdIssuer } = purchase;
  const idText = [sellerIdType && tPrint(idTypeKey(sellerIdType)), sellerIdNumber, sellerIdIssuer];
  await printSlip(() =>
    buildPurchaseReceipt({
      ...purchase,
      restaurantName: slipBusinessName(),
      sellerAddress: sellerAddressOf(purchase),
      sellerBirthDate: formatPrintDay(purchase.sellerBirthDate, PAPER_LOCALE),
      sellerIdText: sellerIdType && idText.filter(Boolean).join(' '),
      items: purchase.items.map((item) => ({ ...item, pricePerGramCents: pricePaid(item, metalPrices) })),
      currency: purchase.currency || metalPrices?.currency || CURRENCY,
      t: tPrint,
    }),
  );
}
