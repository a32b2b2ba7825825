import { create } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { readVoucher } from '../../loyalty/vouchers/voucherPaper.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { printVoucher, slipPrinter } from '../slips.ts';

const REFUSALS = ['invalid_owner_password', 'no_giftcards_for_order'];

/** It goes on when its dialog is closed, and whoever opens that again prints nothing twice. */
export const useGiftCardReprint = create(() => ({ busy: false }));

async function print(orderId: string, ownerPassword: string): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  try {
    const body = { orderId, ownerPassword };
    const { data } = await api.post<{ cards?: unknown[] } | null>('/pos/vouchers/reprint', body);
    if (!slipPrinter()) {
      showAlert(t('error'), t('no_printer'));
      return false;
    }
    for (const sent of data?.cards ?? []) {
      const card = readVoucher(sent);
      if (!card) throw new Error('gift_card_unreadable');
      await printVoucher(card);
    }
    showToast(t('slip_printed'));
    return true;
  } catch (error) {
    showAlert(t('error'), t(REFUSALS.find((code) => code === errorCodeOf(error)) ?? 'error'));
    return false;
  }
}

/** Whether all gift cards of a receipt were printed; says how it ended. */
export async function doGiftCardReprint(orderId: string, ownerPassword: string): Promise<boolean> {
  if (useGiftCardReprint.getState().busy) return false;
  useGiftCardReprint.setState({ busy: true });
  const printed = await print(orderId, ownerPassword);
  useGiftCardReprint.setState({ busy: false });
  return printed;
}
