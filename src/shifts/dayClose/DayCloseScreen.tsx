import { Printer } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { Spinner } from '../../ui/Spinner.tsx';
import { WorkButton } from '../../ui/WorkButton.tsx';
import { HeadTools } from '../HeadTools.tsx';
import { ClosedDay } from './ClosedDay.tsx';
import { ClosingSteps } from './ClosingSteps.tsx';
import { CountDialog } from './count/CountDialog.tsx';
import { TotalDialog } from './count/TotalDialog.tsx';
import style from './DayCloseScreen.module.css';
import { DayFigures } from './DayFigures.tsx';
import { InterimReport } from './InterimReport.tsx';
import { DayCloseContext, useDayClose } from './useDayClose.ts';
import { createDayCloseVisit } from './visit/dayCloseVisit.ts';
import { canPrint, dayNameOf, printLastSealed } from './zClose/sealedDay.ts';

/** The end of the register day, and the beginning of the next: figures at the left, what to do at the right. */
export function DayCloseScreen() {
  const [{ visit, begin }] = useState(createDayCloseVisit);
  useEffect(begin, [begin]);
  return (
    <DayCloseContext value={visit}>
      <HeadTools>
        <LastReport />
      </HeadTools>
      <DayClose />
    </DayCloseContext>
  );
}

/** The last day's Z can be printed until the next one. */
function LastReport() {
  const t = useLanguageStore((state) => state.t);
  const day = useDayClose(({ lastSealed }) => lastSealed);
  if (!day || !canPrint(day)) return <p className={style.subtitle}>{t('close_subtitle')}</p>;
  return (
    <WorkButton icon={Printer} work={printLastSealed}>
      {t('close_print')} {dayNameOf(day)}
    </WorkButton>
  );
}

function DayClose() {
  const t = useLanguageStore((state) => state.t);
  const isLoading = useDayClose(({ summaryLoading }) => summaryLoading);
  const isDayClosed = useRegisterStatusStore(isDayCloseLock);
  const openDialog = useDayClose((state) => state.openDialog);
  if (isLoading) return <Spinner large label={t('loading')} />;
  return (
    <div className={style.screen}>
      <DayFigures />
      {isDayClosed ? <ClosedDay /> : <ClosingSteps />}
      {openDialog === 'manual' && <TotalDialog />}
      <InterimReport />
      {(openDialog === 'count' || openDialog === 'amount') && <CountDialog mode={openDialog} />}
    </div>
  );
}
