import { useCartStore } from '../../cart/cartStore.ts';
import type { CartState } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { isJewelryMode } from '../../shop/businessMode.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';
import { chargedCardWaits } from '../cards/chargeQuestions.ts';
import { openChargeWaits } from '../cards/openCharges.ts';
import { bookingErrorText } from './bookingErrors.ts';
import { bookOrTell } from './bookSale.ts';
import { currentAmounts } from './paymentStore.ts';
import { payOnce } from './payOnce.ts';
import { sellsVouchers } from './saleGuard.ts';

const ERROR_KEYS: Readonly<Record<string, string>> = {
  invoice_no_voucher: 'invoice_no_voucher',
  business_customer_required: 'invoice_err_business_required',
  invoice_contact_not_found: 'invoice_contact_not_found',
  payments_required: 'invoice_server_old',
};

/** Who gets the invoice: a business customer, or at a jeweller's also a customer of the card index. */
export function invoiceRecipient(
  { businessCustomer, phoneCustomer }: Pick<CartState, 'businessCustomer' | 'phoneCustomer'>,
  isJewelry: boolean,
): string | null {
  if (businessCustomer) return businessCustomer.companyName ?? '';
  return isJewelry && phoneCustomer?.posContactId ? phoneCustomer.name : null;
}

/** Keys of the alert that tells why this cart cannot be sold on an invoice now. */
function invoiceRefusal(): { title: string; text: string } | null {
  if (isCardPaymentActive())
    return { title: 'terminal_payment_running_title', text: 'terminal_payment_running_message' };
  const cart = useCartStore.getState();
  if (cart.vPointsRedeem) return { title: 'pay_invoice', text: 'vpoints_no_combo' };
  if (cart.voucherCode) return { title: 'pay_invoice', text: 'invoice_no_voucher' };
  return sellsVouchers(cart) ? { title: 'pay_invoice', text: 'invoice_no_giftcard_sale' } : null;
}

function invoiceErrorText(error: unknown): string {
  const code = errorCodeOf(error) ?? '';
  const key = Object.hasOwn(ERROR_KEYS, code) ? ERROR_KEYS[code] : undefined;
  return key ? useLanguageStore.getState().t(key) : bookingErrorText(error);
}

const bookInvoice = (): Promise<void> =>
  payOnce(async () => {
    if (!(await openChargeWaits())) await bookOrTell({ invoice: true }, invoiceErrorText);
  });

/** Asks, and then books the sale on an invoice. */
export function handleInvoicePay(): void {
  const { t } = useLanguageStore.getState();
  const refusal = invoiceRefusal();
  if (refusal) {
    showAlert(t(refusal.title), t(refusal.text));
    return;
  }
  if (chargedCardWaits()) return;
  const recipient = invoiceRecipient(useCartStore.getState(), isJewelryMode()) ?? '';
  const amount = formatChf(currentAmounts().grandTotalCents);
  showAlert(t('pay_invoice'), `${recipient}\n${amount}\n\n${t('pay_invoice_confirm_msg')}`, [
    { label: t('cancel'), kind: 'cancel' },
    { label: t('confirm'), onPress: () => void bookInvoice() },
  ]);
}
