import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { askAboutMoney } from '../../platform/notices.ts';
import { clearNexiPending, type NexiPendingMarker } from '../../terminals/nexi/nexiPending.ts';
import { cardFromReceipt } from '../../terminals/nexi/nexiRecovery.ts';
import { bookSale } from '../paying/bookSale.ts';
import { setError } from '../paying/paymentStore.ts';
import { payOnce } from '../paying/payOnce.ts';
import { chargeErrorText, tellBookingFailed } from './atTerminal.ts';
import { type Charge, chargedCardOf } from './charge.ts';
import { rebookAmountHandled, warning } from './chargeQuestions.ts';

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

/** The cashier has seen on the receipt that the card was charged. */
const bookFound = (pending: NexiPendingMarker, receipt: string[], charge: Charge): Promise<void> =>
  payOnce(async () => {
    const cents = wholeCents(pending.amountCents) || charge.cents;
    const details = cardFromReceipt(receipt, pending, 'MANUAL-');
    const card = chargedCardOf({ ...details, capturedAt: new Date(now()).toISOString() }, charge, cents);
    useCartStore.getState().setChargedCard(card);
    await clearNexiPending();
    if (rebookAmountHandled(card)) return;
    try {
      await bookSale({ card });
    } catch (error) {
      tellBookingFailed(card, chargeErrorText(error, text('nexi_failed')));
    }
  });

/** Asks about an earlier charge that the terminal cannot tell of; its last receipt may. */
export function askNexiManual(
  { pending, receipt = [] }: { pending: NexiPendingMarker; receipt?: string[] | undefined },
  charge: Charge,
  payAgain: () => Promise<void>,
): void {
  const lines = receipt.map((line) => line.trim()).filter(Boolean);
  const amount = formatFrancs(wholeCents(pending.amountCents));
  const shown = lines.length ? lines.join('\n') : text('nexi_recovery_manual_noreceipt');
  const settleAsUncharged = async () => {
    await clearNexiPending();
    void payAgain();
    setError(text('nexi_recovered_failed'));
  };
  askAboutMoney(
    text('nexi_recovery_manual_title'),
    text('nexi_recovery_manual_question', { amount }),
    [
      { label: text('nexi_recovery_manual_no'), kind: 'cancel', onPress: () => void settleAsUncharged() },
      { label: text('nexi_recovery_manual_yes'), onPress: () => void bookFound(pending, lines, charge) },
      {
        label: text('pf_pending_later'),
        kind: 'later',
        onPress: () => setError(warning(text('nexi_recovery_unknown'))),
      },
    ],
    shown,
  );
}
