import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { useCartStore } from '../cartStore.ts';
import { confirmCartReplace } from '../collected/collectedMoneyDialogs.ts';
import { loadedLines } from './ticketLines.ts';

/** Makes a new sale of goods that nobody has paid, at what they cost then. False when the cart is to stay as it is. */
export async function sellUnpaidGoods(goods: readonly OrderLine[], tableNumber: string | null): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  const { items, clearCart } = useCartStore.getState();
  if (items.length && !(await confirmCartReplace(useCartStore.getState(), { t, alert: showAlert }))) return false;
  clearCart();
  const stored = goods.map((line) => ({ ...line, lineGrossCents: line.lineSubtotalCents }));
  useCartStore.setState({
    items: loadedLines({ id: '', ticketNumber: '-', items: stored }).map(({ orderedPieces: _, ...line }) => line),
    ...(tableNumber && { tableNumber, fulfillmentType: 'DINE_IN' }),
  });
  return true;
}
