import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after } from '../../platform/clock.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import style from './JobDialog.module.css';
import type { Job } from './jobRecord.ts';
import { jobTime } from './jobTime.ts';

interface Props {
  number: string;
  badge?: ReactNode;
  /** What it is: at the left. */
  children: ReactNode;
  /** What it costs, above the steps. */
  money: ReactNode;
  /** What can be done with it; the next step comes last, where the thumb is. */
  steps: ReactNode;
  /** Changes with the steps. */
  state: string;
  onClose: () => void;
}

/** One repair, special order or purchase. */
export function JobDialog({ number, badge, children, money, steps, state, onClose }: Props) {
  const justChanged = useJustChanged(state);
  return (
    <Dialog title={number} mark={badge} size="job" onClose={onClose}>
      <div className={style.about}>{children}</div>
      <div className={style.side}>
        {money}
        <div className={style.steps} inert={justChanged}>
          {steps}
        </div>
      </div>
    </Dialog>
  );
}

const SETTLING_MS = 500;

/** A tap means what was there: right after the steps have changed, it was meant for the ones before. */
function useJustChanged(state: string): boolean {
  const [settled, setSettled] = useState(state);
  useEffect(() => after(SETTLING_MS, () => setSettled(state)), [state]);
  return settled !== state;
}

/** Whose it is. */
export const JobCustomer = ({ job: { customerName, customerPhone } }: { job: Job }) => (
  <p className={style.customer}>
    {customerName}
    {customerPhone && <span>{customerPhone}</span>}
  </p>
);

/** What is known of it; rows without a value are left out. */
export function JobFacts({
  facts,
}: {
  facts: { labelKey: string; value: string | null | undefined; main?: boolean }[];
}) {
  const t = useLanguageStore((state) => state.t);
  return (
    <dl className={style.facts}>
      {facts.map(
        ({ labelKey, value, main }) =>
          value && (
            <div key={labelKey}>
              <dt>{t(labelKey)}</dt>
              <dd className={clsx(main && style.main)}>{value}</dd>
            </div>
          ),
      )}
    </dl>
  );
}

/** Who brought it from one state to the next, and when. */
export function JobHistory({ job, labelOf }: { job: Job; labelOf: (status: string) => string }) {
  const t = useLanguageStore((state) => state.t);
  if (!job.statusLog?.length) return null;
  return (
    <section className={style.history}>
      <h3>{t('repair_status_history')}</h3>
      <ul>
        {job.statusLog.map(({ status, at, createdAt, by }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: it only grows at its end
          <li key={index}>
            <span>{labelOf(status ?? '')}</span>
            <span>{[jobTime(at || createdAt), by].filter(Boolean).join(' · ')}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}

/** Amounts in francs; the one that counts is the largest. */
export const JobMoney = ({ rows }: { rows: { label: string; amount: string; tone?: 'main' | 'in' }[] }) => (
  <dl className={style.money}>
    {rows.map(({ label, amount, tone }) => (
      <div key={label}>
        <dt>{label}</dt>
        <dd className={clsx(tone && style[tone])}>{amount}</dd>
      </div>
    ))}
  </dl>
);

/** The tint of a step's icon; the next step has none. */
export type StepTint = 'blue' | 'orange' | 'green' | 'violet' | 'teal';

interface StepProps {
  icon: LucideIcon;
  tint?: StepTint;
  next?: boolean;
  busy?: boolean;
  disabled?: boolean;
  onPress: () => void;
  children: ReactNode;
}

export const JobStepButton = ({ tint, next, ...button }: StepProps) => (
  <div className={clsx(style.step, next && style.next)} style={{ '--tint': `var(--${tint})` } as CSSProperties}>
    <Button kind={next ? 'primary' : 'secondary'} wide {...button} />
  </div>
);

/** Cancelling and printing lie highest, side by side, away from the next step. */
export const JobPapers = ({ children }: { children: ReactNode }) => <div className={style.papers}>{children}</div>;
