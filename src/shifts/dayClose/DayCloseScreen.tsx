import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Spinner } from '../../ui/Spinner.tsx';
import { ClosingSteps } from './ClosingSteps.tsx';
import { CountDialog } from './count/CountDialog.tsx';
import { TotalDialog } from './count/TotalDialog.tsx';
import style from './DayCloseScreen.module.css';
import { DayFigures } from './DayFigures.tsx';
import { DayCloseContext, useDayClose } from './useDayClose.ts';
import { createDayCloseVisit } from './visit/dayCloseVisit.ts';

/** The end of the register day, and the beginning of the next: figures at the left, what to do at the right. */
export function DayCloseScreen() {
  const [{ visit, begin }] = useState(createDayCloseVisit);
  useEffect(begin, [begin]);
  return (
    <DayCloseContext value={visit}>
      <DayClose />
    </DayCloseContext>
  );
}

function DayClose() {
  const t = useLanguageStore((state) => state.t);
  const isLoading = useDayClose(({ summaryLoading }) => summaryLoading);
  const openDialog = useDayClose((state) => state.openDialog);
  if (isLoading) return <Spinner large label={t('loading')} />;
  return (
    <div className={style.screen}>
      <DayFigures />
      <ClosingSteps />
      {openDialog === 'manual' && <TotalDialog />}
      {(openDialog === 'count' || openDialog === 'amount') && <CountDialog mode={openDialog} />}
    </div>
  );
}
