import { useCartStore } from '../../cart/cartStore.ts';
import { cartHolds } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { wholeCents } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import type { GiftCardMeta, PunchCardMeta } from '../../shop/products/voucherRecords.ts';

/** What the toast is about that asks to check out now. */
export const CARD_IN_CART = 'card in cart';

/** Puts a card that is paid for like any goods into the cart. False, and said, when the cart takes none. */
function sellCard(product: MenuProduct, titleKey: string, addedKey: string): boolean {
  const { t } = useLanguageStore.getState();
  const cart = useCartStore.getState();
  if (!cartHolds(cart, 'newSale')) {
    showAlert(t(titleKey), t('voucher_not_on_loaded_ticket'));
    return false;
  }
  const sold = { locationId: '', isActive: true, isDrink: false, sortOrder: 0, ...product };
  if (!cart.addItem(sold)) return false;
  showToast(t(addedKey), { long: true, subject: CARD_IN_CART });
  return true;
}

/** The card's code is made once it is paid. */
export const sellGiftCard = (cents: number, giftCardMeta: GiftCardMeta): boolean =>
  sellCard(
    {
      id: `giftcard-${now()}`,
      name: useLanguageStore.getState().t('giftcard_sale_name'),
      basePriceCents: cents,
      giftCardMeta,
    },
    'voucher',
    'giftcard_sale_added',
  );

/** A service that is paid ahead is taxed at the standard rate, whatever rates the location has. */
const PUNCH_CARD_TAX = 8.1;

export const sellPunchCard = (francs: number, punchCardMeta: PunchCardMeta): boolean =>
  sellCard(
    {
      id: `punchcard-${now()}`,
      name: `${punchCardMeta.label} (${punchCardMeta.totalUses}x)`,
      basePriceCents: wholeCents(francs * 100),
      taxRate: {
        id: '',
        locationId: '',
        name: useLanguageStore.getState().t('tax_standard'),
        rate: PUNCH_CARD_TAX,
        isDefault: false,
        isActive: true,
      },
      punchCardMeta,
    },
    'punch_card_sell',
    'punch_card_sale_added',
  );
