import { useState } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import {
  CardReadFailure,
  cancelCardScan,
  isNoCard,
  readCardUid,
  readFailureKey,
} from '../../loyalty/cardReader/cardReader.ts';
import { findTabByCardUid } from '../../loyalty/customerCardTabs.ts';
import { showAlert } from '../../platform/notices.ts';
import { failureText } from '../../service/refusalText.ts';
import { handleSaveAsTicket } from '../../tickets/parking/parkTicket.ts';
import { awaitEntry } from '../lateEntry.ts';

const CARD_TIMEOUT_MS = 45_000;

/**
 * Waits for a card and parks the cart on its open tab. Once the cart is being paid, emptied or replaced, or the screen is
 * left, nobody waits any more: the reader is free for the guest who pays with a card.
 */
export async function bookToCard(): Promise<void> {
  const { t } = useLanguageStore.getState();
  const mayBook = awaitEntry(() => void cancelCardScan());
  let isInTime = false;
  try {
    const tab = await readCardUid({ timeoutMs: CARD_TIMEOUT_MS })
      .then(findTabByCardUid)
      .finally(() => {
        isInTime = mayBook();
      });
    if (!isInTime) return;
    if (!tab) return showAlert(t('cc_err_not_found'), t('cc_err_not_found_hint'));
    const customerName = `${tab.firstName ?? ''} ${tab.lastName ?? ''}`.trim();
    await handleSaveAsTicket({ customerCardTabId: tab.id, customerName });
  } catch (error) {
    if (!isInTime) return;
    if (isNoCard(error)) return;
    if (!(error instanceof CardReadFailure)) showAlert(t('cc_book'), failureText(error));
    else if (error.code === 'NFC_UNAVAILABLE') showAlert(t('cc_book'), t('cc_nfc_unavailable_hint'));
    else showAlert(t('cc_book'), t(readFailureKey(error)));
  }
}

/** Books the cart to a customer card that is held to the reader. */
export function useCustomerCardBooking() {
  /** A card is being waited for, or the booking runs. */
  const [busy, setBusy] = useState(false);

  async function handleSaveToCustomerCard(): Promise<void> {
    const { items, loadedTicketId } = useCartStore.getState();
    if (busy || !items.length) return;
    if (loadedTicketId) {
      const { t } = useLanguageStore.getState();
      showAlert(t('cc_book'), t('cc_err_loaded_ticket'));
      return;
    }
    setBusy(true);
    await bookToCard().finally(() => setBusy(false));
  }

  return { busy, handleSaveToCustomerCard };
}
