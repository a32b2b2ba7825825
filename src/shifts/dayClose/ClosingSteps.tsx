import clsx from 'clsx';
import type { ReactNode } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { canSeeRevenue } from '../../session/signedInUser.ts';
import { Button } from '../../ui/Button.tsx';
import { useRunningWork } from '../runningWork.ts';
import style from './ClosingSteps.module.css';
import { CashBalance } from './count/CashBalance.tsx';
import { CountModes } from './count/CountModes.tsx';
import { RecyclerSection } from './RecyclerSection.tsx';
import { ReopenSection } from './ReopenSection.tsx';
import { handleXReport } from './registerActions.ts';
import { useDayClose, useDayCloseVisit } from './useDayClose.ts';
import { isCountCurrent } from './visit/dayCloseVisit.ts';
import { handleZReport } from './zClose/handleZReport.ts';

/** What to do at the end of the day, in its order. The bright button is the next step. */
export function ClosingSteps() {
  const t = useLanguageStore((state) => state.t);
  const visit = useDayCloseVisit();
  const seesRevenue = useAuthStore(({ user }) => canSeeRevenue(user));
  const isClosing = useRunningWork(({ closing }) => closing);
  const isCounted = useDayClose(({ countMode }) => countMode !== null);
  const isReady = useDayClose((state) => isCountCurrent(state) && !state.statusLocked);
  const isLocked = useDayClose(({ statusLocked }) => statusLocked);
  return (
    <aside className={clsx(style.steps, isLocked && style.closed)}>
      <div className={style.scroll}>
        <h2>{t('dayclose_steps_title')}</h2>
        <Step number={1} title={t('dayclose_step1')} note={!isCounted && t('dayclose_no_count_yet')}>
          <RecyclerSection />
          <CountModes />
          <CashBalance />
        </Step>
        <Step number={2} title={t('dayclose_step2')} off={!seesRevenue}>
          {seesRevenue && (
            <div className={clsx(style.report, style.interim)}>
              <Button label={t('dayclose_x_button')} onPress={() => void handleXReport(visit)}>
                <TwoLines text={t('dayclose_x_button')} hint={t('x_report_desc')} />
              </Button>
            </div>
          )}
        </Step>
      </div>
      <div className={style.last}>
        <Step number={3} title={t('dayclose_step3')}>
          <div className={style.report}>
            <Button
              kind={isReady ? 'danger' : 'remove'}
              busy={isClosing}
              label={t('dayclose_z_button')}
              onPress={() => void handleZReport(visit)}
            >
              <TwoLines text={t('dayclose_z_button')} hint={t('z_report_desc')} />
            </Button>
          </div>
        </Step>
      </div>
      {isLocked && <ReopenSection />}
    </aside>
  );
}

interface StepProps {
  number: number;
  title: string;
  note?: ReactNode;
  /** Not for whoever is signed in. */
  off?: boolean;
  children: ReactNode;
}

const Step = ({ number, title, note, off, children }: StepProps) => (
  <section className={clsx(style.step, off && style.off)}>
    <h3>
      <b>{number}</b>
      {title}
      {note && <small>{note}</small>}
    </h3>
    {children}
  </section>
);

const TwoLines = ({ text, hint }: { text: string; hint: string }) => (
  <span>
    {text}
    <small>{hint}</small>
  </span>
);
