import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Choice } from '../../ui/fields/Choice.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './PeriodBar.module.css';
import {
  canStepNewer,
  canStepOlder,
  type HistoryDay,
  historyDayOptions,
  historyDayText,
  historySearchTerm,
  RECEIPT_LIST_LIMIT,
  stepHistoryDay,
} from './receiptHistory.ts';
import type { TicketsVisit } from './ticketsVisit.ts';

function periodText(t: Translate, language: string, day: HistoryDay): string {
  if (day === undefined) return t('receipts_period_48h');
  const date = historyDayText(day, language);
  if (day > 1) return date;
  return `${t(day === 0 ? 'receipts_period_today' : 'receipts_period_yesterday')} · ${date}`;
}

/** From when the listed receipts are, and the way to older ones. */
export function PeriodBar({ visit }: { visit: TicketsVisit }) {
  const { t, language } = useLanguageStore();
  const { day, term, search, tickets } = useStore(visit.store);
  const [picks, setPicks] = useState(false);
  const candidate = historySearchTerm(search);
  return (
    <div className={style.period}>
      <IconButton
        icon={ChevronLeft}
        label={t('receipts_period_older')}
        disabled={!canStepOlder(day)}
        onPress={() => visit.showDay(stepHistoryDay(day, 'older'))}
      />
      <button
        type="button"
        className={style.day}
        aria-label={`${t('receipts_period_pick_title')}: ${periodText(t, language, day)}`}
        onClick={() => setPicks(true)}
      >
        {periodText(t, language, day)}
        <small>{t('receipts_period_pick_hint')}</small>
      </button>
      <IconButton
        icon={ChevronRight}
        label={t('receipts_period_newer')}
        disabled={!canStepNewer(day)}
        onPress={() => visit.showDay(stepHistoryDay(day, 'newer'))}
      />
      <p className={style.hint}>
        {term
          ? t('receipts_history_search_active', { term })
          : tickets.length >= RECEIPT_LIST_LIMIT && t('receipts_history_limit_hint')}
      </p>
      {term && <Button onPress={visit.endHistorySearch}>{t('receipts_history_search_end')}</Button>}
      {candidate && candidate !== term && (
        <Button onPress={visit.startHistorySearch}>{t('receipts_history_search_btn')}</Button>
      )}
      {picks && (
        <Dialog title={t('receipts_period_pick_title')} onClose={() => setPicks(false)} closesBeside>
          <div className={style.days}>
            {[undefined, ...historyDayOptions()].map((each) => (
              <Choice
                key={each ?? 'window'}
                label={periodText(t, language, each)}
                chosen={each === day && !term}
                onPress={() => {
                  setPicks(false);
                  visit.showDay(each);
                }}
              />
            ))}
          </div>
        </Dialog>
      )}
    </div>
  );
}
