import { ReceiptText, Star } from 'lucide-react';
import { useId } from 'react';
import { useCartStore } from '../../cart/cartStore.ts';
import { cartHolds } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useOfflineStore } from '../../service/offlineStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { isCustomerCardPaymentType, isProviderType, paymentTypeName } from '../../shop/paymentType.ts';
import { Choice } from '../../ui/fields/Choice.tsx';
import { handleInvoicePay, invoiceRecipient } from '../paying/invoice.ts';
import { choosePaymentType } from '../paying/paymentEntry.ts';
import { usePaymentStore } from '../paying/paymentStore.ts';
import { openPointsPayment, takesPoints } from '../points/pointsPayment.ts';
import style from './PaymentTypes.module.css';

/** The ways to pay, each always in the same place: a thumb that knows TWINT must not find the card terminal there. */
export function PaymentTypes() {
  const t = useLanguageStore((state) => state.t);
  const { paymentTypes, selectedType, isSplitMode, paying } = usePaymentStore();
  const cart = useCartStore();
  const { isJewelry } = useBusinessMode();
  const acceptsPoints = useFeaturesStore((state) => state.features.vPointsAccept);
  const isOnline = useOfflineStore((state) => state.isOnline);
  const label = useId();
  const invoiceOffered =
    isOnline && !isSplitMode && cartHolds(cart, 'newSale') && invoiceRecipient(cart, isJewelry) !== null;
  return (
    <div className={style.section}>
      <span id={label} className={style.label}>
        {t('payment_method')}
      </span>
      <fieldset className={style.types} aria-labelledby={label}>
        {paymentTypes
          .filter((type) => !isProviderType(type))
          .map((type) => (
            <Choice
              key={type.id}
              label={isCustomerCardPaymentType(type) ? t('ccb_pay_title') : paymentTypeName(type, paymentTypes, t)}
              chosen={type.id === selectedType?.id}
              disabled={!isOnline && !type.isCash}
              onPress={() => choosePaymentType(type)}
            />
          ))}
        <div className={style.place}>
          {invoiceOffered && (
            <Choice icon={ReceiptText} label={t('pay_invoice')} disabled={paying} onPress={handleInvoicePay} />
          )}
        </div>
        {acceptsPoints && (
          <div className={style.place}>
            {isOnline && takesPoints(cart) && (
              <Choice icon={Star} label={t('pay_vpoints')} disabled={paying} onPress={openPointsPayment} />
            )}
          </div>
        )}
      </fieldset>
      {!isOnline && <p className={style.offline}>{t('payment_offline_cash_only')}</p>}
    </div>
  );
}
