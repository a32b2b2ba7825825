import { Banknote, CircleCheck, CreditCard, IdCard } from 'lucide-react';
import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import {
  isCustomerCardPaymentType,
  isExternalTerminalType,
  isOnlineDepositType,
  paymentTypeName,
} from '../../shop/paymentType.ts';
import { providerName } from '../../terminals/cardProviders.ts';
import { Button } from '../../ui/Button.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { useCardProviders, useTerminalHints } from '../cards/cardTerminals.ts';
import { onPressKarte, startCardPayment } from '../cards/onPressKarte.ts';
import { knowsOpenCharge } from '../cards/openCharges.ts';
import { openCustomerCardPay } from '../customerCard/customerCardPayment.ts';
import { handleExternalTerminalConfirm, rejectExternalTerminal } from '../paying/externalTerminal.ts';
import { handlePay } from '../paying/handlePay.ts';
import { usePaymentAmounts, usePaymentStore } from '../paying/paymentStore.ts';
import { addLeg } from '../paying/splitLegs.ts';
import { handleCashRecyclerPay } from '../recycler/cashRecyclerPay.ts';
import { useTakesCashAtMachine } from '../recycler/recyclerPaymentStore.ts';
import style from './NextStep.module.css';
import { useShowsWork } from './Work.tsx';

/** Somebody charges on a terminal beside the register and says here whether it went through. */
function ExternalTerminal() {
  const t = useLanguageStore((state) => state.t);
  const { paying, isSplitMode } = usePaymentStore();
  const { chargeCents } = usePaymentAmounts();
  return (
    <>
      {isSplitMode && (
        <div className={style.charge}>
          <span>{t('ext_terminal_charge_hint')}</span>
          <strong>{formatChf(chargeCents)}</strong>
        </div>
      )}
      <p>{t('ext_terminal_confirm_q')}</p>
      <div className={style.answers}>
        <Button main disabled={paying} onPress={rejectExternalTerminal}>
          {t('no')}
        </Button>
        <Button kind="primary" main busy={paying} onPress={handleExternalTerminalConfirm}>
          {t('yes')}
        </Button>
      </div>
    </>
  );
}

/** Charges the guest's card: on the one terminal that comes into question, else on the one that the cashier chooses. */
function CardKey() {
  const t = useLanguageStore((state) => state.t);
  const { paying, isCharging, isSplitMode, providerChoiceOpen } = usePaymentStore();
  const isCharged = useCartStore((cart) => cart.chargedCard !== null);
  const { chargeCents } = usePaymentAmounts();
  const hints = useTerminalHints();
  const providers = useCardProviders();
  const amount = isSplitMode ? ` · ${formatChf(chargeCents)}` : '';
  return (
    <>
      {providerChoiceOpen && !isCharging ? (
        <>
          <p className={style.hint}>{t('card_pay_via')}</p>
          <div className={style.terminals}>
            {providers.map((provider) => (
              <Button key={provider} main disabled={paying} onPress={() => startCardPayment(provider)}>
                {providerName(provider)}
              </Button>
            ))}
          </div>
        </>
      ) : (
        // After a charge with an open end, nothing invites to the next one.
        <Button
          kind={isCharging || isCharged || knowsOpenCharge() ? 'secondary' : 'primary'}
          main
          wide
          icon={CreditCard}
          busy={paying}
          onPress={onPressKarte}
        >
          {t('pay_card')}
          {amount}
        </Button>
      )}
      {hints && <p className={style.hint}>{hints}</p>}
    </>
  );
}

/** The key that completes the sale, or takes its next part. */
function PayKey() {
  const t = useLanguageStore((state) => state.t);
  const { paying, selectedType, isSplitMode, paymentTypes } = usePaymentStore();
  const { pointsCoverAll, zeroSale, openCents, chargeCents, coversSale } = usePaymentAmounts();
  const hasTerminal = useCardProviders().length > 0;
  const takesCashAtMachine = useTakesCashAtMachine();
  const pay = () => void handlePay();

  if (pointsCoverAll || zeroSale)
    return (
      <Button kind="primary" main wide icon={CircleCheck} busy={paying} onPress={pay}>
        {t('complete_order')}
      </Button>
    );
  const isOpen = !isSplitMode || openCents > 0;
  if (isOpen && isOnlineDepositType(selectedType))
    return <p className={style.hint}>{t('reservations_deposit_open_hint')}</p>;
  if (isOpen && isExternalTerminalType(selectedType)) return <ExternalTerminal />;
  if (isOpen && isCustomerCardPaymentType(selectedType))
    return (
      <Button kind="primary" main wide icon={IdCard} busy={paying} onPress={openCustomerCardPay}>
        {t('ccb_pay_read')} · {formatChf(chargeCents)}
      </Button>
    );
  if (isOpen && hasTerminal && selectedType && !selectedType.isCash) return <CardKey />;
  if (takesCashAtMachine)
    return (
      <Button kind="primary" main wide icon={Banknote} busy={paying} onPress={handleCashRecyclerPay}>
        {t('cashrecycler_pay')}
      </Button>
    );
  if (isSplitMode && isOpen && selectedType)
    return (
      <>
        {!selectedType.isCash && <p className={style.hint}>{t('no_card_terminal')}</p>}
        <Button kind="primary" main wide busy={paying} onPress={addLeg}>
          + {formatChf(chargeCents)} · {paymentTypeName(selectedType, paymentTypes, t)}
        </Button>
      </>
    );
  if (selectedType && !selectedType.isCash && !isSplitMode) return null;
  return (
    <Button kind="primary" main wide busy={paying} disabled={!coversSale} onPress={pay}>
      {selectedType?.isCash ? `${t('cash')} - ${t('complete_order')}` : t('complete_order')}
    </Button>
  );
}

/** What the cashier does next, always in sight below everything else. */
export function NextStep() {
  const t = useLanguageStore((state) => state.t);
  const { errorText, statusText, paidSplitLegs, isCharging } = usePaymentStore();
  const isSaidBeside = useShowsWork();
  return (
    <div className={style.foot}>
      {statusText && !isSaidBeside && (
        <p className={style.status} role="status">
          {statusText}
          {isCharging && ` · ${t('card_cancel_at_terminal')}`}
        </p>
      )}
      {errorText && !isSaidBeside && <ErrorText text={errorText} />}
      {/* Each leg brings a key of its own: a double tap on the last one must not take the rest as well. */}
      <PayKey key={paidSplitLegs.length} />
    </div>
  );
}
