import { Armchair } from 'lucide-react';
import { useStore } from 'zustand';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../money.ts';
import { Button } from '../../ui/Button.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import type { HandoverRun } from './handoverRun.ts';
import type { HandoverOrder } from './handoverService.ts';
import style from './TableHandoverModal.module.css';

function namesOf({ tableNumber, ticketNumber }: HandoverOrder, t: Translate): { label: string; hint?: string } {
  const ticket = ticketNumber ? t('handover_ticket_label', { nr: ticketNumber }) : undefined;
  if (tableNumber) return { label: `${t('table')} ${tableNumber}`, ...(ticket && { hint: ticket }) };
  return { label: ticket ?? t('handover_without_table') };
}

/** Which of his tables somebody gives away. */
export function HandoverTables({ run }: { run: HandoverRun }) {
  const t = useLanguageStore((state) => state.t);
  const { orders, selected, busy, error } = useStore(run.store);
  if (!orders) return <Spinner large />;
  if (!orders.length)
    return (
      <EmptyState
        icon={Armchair}
        title={t(error ?? 'handover_no_open_tables')}
        action={
          error && (
            <Button busy={busy} onPress={() => void run.loadMine()}>
              {t('handover_retry')}
            </Button>
          )
        }
      />
    );
  const isAll = selected.length === orders.length;
  return (
    <div className={style.tables}>
      <div className={style.tally}>
        <span>{t('handover_selected_count', { n: String(selected.length), total: String(orders.length) })}</span>
        <Button kind="quiet" onPress={() => run.select(isAll ? [] : orders.map(({ id }) => id))}>
          {t(isAll ? 'handover_select_none' : 'handover_select_all')}
        </Button>
      </div>
      <div className={style.list}>
        {orders.map((order) => (
          <Choice
            key={order.id}
            mark="check"
            {...namesOf(order, t)}
            price={(order.totalCents ?? null) === null ? undefined : formatChf(wholeCents(order.totalCents))}
            chosen={selected.includes(order.id)}
            onPress={() => run.toggle(order.id)}
          />
        ))}
      </div>
      {error && <ErrorText text={t(error)} />}
    </div>
  );
}
