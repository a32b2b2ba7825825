import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { askAboutMoney } from '../../platform/notices.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import {
  checkPostfinancePending,
  clearPostfinancePending,
  getPostfinancePending,
  type PostfinancePending,
  type PostfinanceResult,
  PostfinanceUnclear,
  postfinanceCheckout,
  restorePostfinancePending,
} from '../../terminals/postfinance/postfinance.ts';
import { randomCode } from '../../terminals/randomCode.ts';
import { bookSale } from '../paying/bookSale.ts';
import { setError } from '../paying/paymentStore.ts';
import { payOnce } from '../paying/payOnce.ts';
import { giftCardSaleBlocked } from '../paying/saleGuard.ts';
import { loadedTicketChangedBlocked } from '../paying/ticketGuard.ts';
import { atTerminal, chargeErrorText, readEarlier, type TerminalWork, tellBookingFailed } from './atTerminal.ts';
import { type Charge, chargedCardOf, nextCharge } from './charge.ts';
import { askCardChargeConfirm, rebookAmountHandled, warning } from './chargeQuestions.ts';

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

const named = ({ amountCents, transactionId }: PostfinancePending) => ({
  amount: formatFrancs(wholeCents(amountCents)),
  id: transactionId,
});

/** The cashier knows that the open checkout has charged the card. */
const bookPending = (pending: PostfinancePending, charge: Charge): Promise<void> =>
  payOnce(async () => {
    const card = chargedCardOf(
      {
        terminalRef: pending.transactionId,
        approvalCode: null,
        cardBrand: null,
        cardLast4: null,
        capturedAt: new Date(now()).toISOString(),
        terminalProvider: 'postfinance',
      },
      charge,
      wholeCents(pending.amountCents),
    );
    useCartStore.getState().setChargedCard(card);
    await clearPostfinancePending(pending.transactionId);
    if (rebookAmountHandled(card)) return;
    try {
      await bookSale({ card });
    } catch (error) {
      tellBookingFailed(card, chargeErrorText(error, text('postfinance_failed')));
    }
  });

/** Asks about an earlier checkout of which nobody knows the outcome. */
export function askPostfinancePendingManual(pending: PostfinancePending, state: string, charge: Charge): void {
  const about = named(pending);
  const settleAsUncharged = async () => {
    await clearPostfinancePending(pending.transactionId);
    setError(text('pf_pending_cleared'));
  };
  askAboutMoney(text('pf_pending_title'), text('pf_pending_question', { ...about, state }), [
    { label: text('pf_pending_no'), kind: 'cancel', onPress: () => void settleAsUncharged() },
    { label: text('pf_pending_yes'), onPress: () => void bookPending(pending, charge) },
    {
      label: text('pf_pending_later'),
      kind: 'later',
      onPress: () => setError(warning(text('pf_pending_blocked', about))),
    },
  ]);
}

/** Settles an earlier checkout. False: it has to be decided about first. */
async function isEarlierSettled(charge: Charge): Promise<boolean> {
  const earlier = await checkPostfinancePending();
  if (earlier.kind === 'open') askPostfinancePendingManual(earlier.pending, earlier.state, charge);
  if (earlier.kind !== 'charged') return earlier.kind !== 'open';
  const { pending, card: details } = earlier;
  const card = chargedCardOf(details, charge, wholeCents(pending.amountCents));
  useCartStore.getState().setChargedCard(card);
  await clearPostfinancePending(pending.transactionId);
  setError(warning(text('pf_pending_recovered', named(pending))));
  askCardChargeConfirm(card, { restoreMarker: () => void restorePostfinancePending(pending) });
  return false;
}

function failureText(error: unknown): string {
  if (error instanceof PostfinanceUnclear) return warning(error.message);
  return errorCodeOf(error) === 'terminal_busy'
    ? text('postfinance_terminal_busy')
    : chargeErrorText(error, text('postfinance_failed'));
}

async function pay(charge: Charge, { settle }: TerminalWork): Promise<void> {
  if ((await readEarlier(getPostfinancePending)) === undefined) return;
  let result: PostfinanceResult;
  try {
    if (!(await isEarlierSettled(charge)) || (await loadedTicketChangedBlocked('pay'))) return;
    result = await postfinanceCheckout(charge.cents, `pos-${now()}-${randomCode()}`);
  } catch (error) {
    return setError(failureText(error));
  }
  if (!result.approved) return setError(result.failureReason || text('postfinance_declined'));
  const card = chargedCardOf(result.card, charge, charge.cents);
  useCartStore.getState().setChargedCard(card);
  await clearPostfinancePending(result.transactionId);
  try {
    await settle(card, charge);
  } catch (error) {
    tellBookingFailed(card, chargeErrorText(error, text('postfinance_failed')));
  }
}

export const handlePostfinancePayment = (): Promise<void> =>
  payOnce(async () => {
    if (giftCardSaleBlocked()) return;
    const charge = nextCharge();
    if (charge) await atTerminal('postfinance', (terminal) => pay(charge, terminal));
  });
