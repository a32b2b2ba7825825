import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import type { CardDetails } from '../cardDetails.ts';
import type { CardDriver, ChargeQuestion } from '../cardDriver.ts';
import type { NamedCharge, TerminalCharge } from '../openCharge.ts';
import { warning } from '../warning.ts';
import {
  checkPostfinanceConfigured,
  checkPostfinancePending,
  PostfinanceUnclear,
  postfinanceCheckout,
  postfinanceMarker,
} from './postfinance.ts';
import { postfinanceRefunds } from './postfinanceRefunds.ts';

const text = (key: string, parameters?: Record<string, string>): string =>
  useLanguageStore.getState().t(key, parameters);

const named = ({ amountCents, id }: NamedCharge) => ({ amount: formatFrancs(wholeCents(amountCents)), id });

/** The service does not know either how it ended. */
const questionAbout = (open: NamedCharge, state: string): ChargeQuestion => ({
  title: text('pf_pending_title'),
  text: text('pf_pending_question', { ...named(open), state }),
  no: text('pf_pending_no'),
  yes: text('pf_pending_yes'),
  afterNo: text('pf_pending_cleared'),
  afterLater: warning(text('pf_pending_blocked', named(open))),
  goesOn: false,
});

const chargeOf = (card: CardDetails, amountCents: number): TerminalCharge => ({
  card,
  cents: wholeCents(amountCents),
  totalCents: null,
});

export const postfinanceDriver: CardDriver = {
  find: async () => ({ state: (await checkPostfinanceConfigured()) ? 'ready' : 'absent' }),
  marker: postfinanceMarker,
  lookUp: async (open) => {
    const earlier = await checkPostfinancePending();
    if (earlier.kind === 'charged') return { kind: 'charged', charge: chargeOf(earlier.card, open.amountCents) };
    if (earlier.kind === 'open') return { kind: 'unknown', question: questionAbout(open, earlier.state) };
    return { kind: 'uncharged' };
  },
  foundText: (open) => text('pf_pending_recovered', named(open)),
  charge: async ({ amountCents, id }) => {
    try {
      const result = await postfinanceCheckout(amountCents, id);
      if (result.approved) return { kind: 'approved', charge: chargeOf(result.card, amountCents) };
      return { kind: 'declined', reason: result.failureReason ?? '' };
    } catch (error) {
      if (error instanceof PostfinanceUnclear) return { kind: 'unclear', text: warning(error.message) };
      if (errorCodeOf(error) === 'terminal_busy') return { kind: 'refused', text: text('postfinance_terminal_busy') };
      return { kind: 'refused', text: messageOf(error) || text('postfinance_failed'), because: error };
    }
  },
  refunds: postfinanceRefunds,
};
