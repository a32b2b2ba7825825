/*
 * Shows the order history of one customer account in a dialog, with the total spent and the number
 * of orders. The history is fetched when the dialog opens, and one state value tells loading,
 * failure and result apart. That value decides between spinner, retry and list, and whether the
 * two figures show a number or a dash. A retry raises a counter, which makes the effect fetch
 * again.
 */
import { ReceiptText } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintDate, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Initial } from '../../ui/Initial.tsx';
import { NotLoaded } from '../../ui/lists/NotLoaded.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import style from './AccountDialog.module.css';
import { type AccountHistory, type AccountOrder, type CustomerAccount, fetchHistory } from './customerAccount.ts';

type Tone = 'neutral' | 'warning' | 'danger';

/**
 * The label and the colour for a status of the service. A status without a tone gets a neutral
 * badge.
 */
const STATUSES: Readonly<Record<string, [labelKey: string, tone?: Tone]>> = {
  SUBMITTED: ['status_new'],
  CONFIRMED: ['status_confirmed'],
  PREPARING: ['status_preparing'],
  READY: ['status_ready'],
  COMPLETED: ['status_completed'],
  CANCELLED: ['status_cancelled', 'danger'],
  PAID: ['status_paid'],
  REFUNDED: ['status_refunded', 'warning'],
  PARTIALLY_REFUNDED: ['status_partial_refund', 'warning'],
};

interface Props {
  account: CustomerAccount;
  onClose: () => void;
}

/** What somebody with an account has ordered so far. */
export function AccountDialog({ account, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Undefined while loading, 'failed' after an error, otherwise the history. With a single value,
  // an error and a list can never show together.
  const [history, setHistory] = useState<AccountHistory | 'failed'>();
  // The number itself is not shown or sent; it is a dependency of the effect, so raising it from 0
  // to 1 runs the fetch once more.
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads anew
  useEffect(() => {
    // Takes away the old history or the failure, so that the spinner shows during another attempt.
    setHistory(undefined);
    // The error goes to the console, while the dialog gets just the word 'failed'.
    fetchHistory(account).then(setHistory, (error) => {
      console.warn('[Kunden] Bestellhistorie nicht geladen:', messageOf(error));
      setHistory('failed');
    });
  }, [account, attempt]);
  // Leaves a value only when the history is there, so both figures fall back to the dash while
  // loading as well as after a failure.
  const known = history === 'failed' ? undefined : history;
  return (
    <Dialog
      title={account.name}
      named
      subtitle={[account.email, account.phone].filter(Boolean).join(' · ')}
      lead={<Initial>{[...account.name][0]?.toUpperCase()}</Initial>}
      size="choice"
      actions={
        <>
          <Figure value={known && formatChf(known.totalSpentCents)} label={t('customer_total')} />
          <Figure value={known?.orders.length} label={t('orders_count')} />
        </>
      }
      above={<h3 className={style.heading}>{t('customer_history')}</h3>}
      onClose={onClose}
    >
      {known ? (
        <ul className={style.orders}>
          {known.orders.map((order) => (
            <Order key={order.id} order={order} />
          ))}
        </ul>
      ) : history === 'failed' ? (
        <NotLoaded icon={ReceiptText} onRetry={() => setAttempt(attempt + 1)} />
      ) : (
        <Spinner large />
      )}
    </Dialog>
  );
}

/**
 * The dash stands in for undefined alone: an account without orders shows 0, not a dash.
 */
const Figure = ({ value = '–', label }: { value?: string | number | undefined; label: string }) => (
  <p className={style.figure}>
    <strong>{value}</strong>
    {label}
  </p>
);

function Order({ order: { orderNumber, createdAt, status, totalCents } }: { order: AccountOrder }) {
  const t = useLanguageStore((state) => state.t);
  // Asks for own keys, so a status such as 'constructor' does not find what every object inherits.
  // An unknown status gives an empty pair, and the badge then shows the service's word as it is,
  // in neutral.
  const [labelKey, tone] = (Object.hasOwn(STATUSES, status) && STATUSES[status]) || [];
  return (
    <li>
      <strong>{orderNumber}</strong>
      <time>{formatPrintDate(new Date(createdAt), PAPER_LOCALE)}</time>
      <span>
        <Badge tone={tone ?? 'neutral'} text={labelKey ? t(labelKey) : status} />
      </span>
      <strong>{formatChf(totalCents)}</strong>
    </li>
  );
}
