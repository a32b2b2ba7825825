/*
 * Walks through the denominations one step at a time, either by number of pieces or by amount, and
 * ends with a summary that applies the count. The step and the entries live in the day close
 * state, so the ledger at the left, the entry field at the right and the buttons beneath it all
 * move together. Nothing becomes the count of the day until the summary calls the apply action
 * that belongs to the mode.
 */
import clsx from 'clsx';
import { Minus, Plus } from 'lucide-react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { formatChf } from '../../../money.ts';
import { Button } from '../../../ui/Button.tsx';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { SumEntry } from '../../../ui/fields/SumEntry.tsx';
import { useDayClose } from '../useDayClose.ts';
import { DENOMINATIONS, runningTotalOf, SUMMARY_STEP, wizardCentsOf } from '../visit/cashCount.ts';
import style from './CountDialog.module.css';
import { MODE_TEXTS } from './CountModes.tsx';
import { denominationLabel, denominationValue } from './denominationLabel.ts';

/**
 * The two modes that go through the denominations; a manual total has its own dialog.
 */
type Mode = 'count' | 'amount';

/** A longer one is written narrower, so that the keys beneath stay where they are. */
const LONG_HINT = 64;

/** Counts the drawer by denomination: all of them at the left, the one whose turn it is at the right. */
export function CountDialog({ mode }: { mode: Mode }) {
  const t = useLanguageStore((state) => state.t);
  const closeModal = useDayClose((state) => state.closeModal);
  const step = useDayClose(({ wizardStep }) => wizardStep);
  // The step is an index into DENOMINATIONS. Past the last one the value is undefined, and that is
  // what replaces the entry field with the summary and removes the progress.
  const value = DENOMINATIONS[step];
  return (
    <Dialog
      title={t(MODE_TEXTS[mode])}
      size="payment"
      actions={
        value !== undefined && (
          <span className={style.progress}>
            {step + 1}/{DENOMINATIONS.length}
          </span>
        )
      }
      onClose={closeModal}
    >
      <div className={style.sides}>
        <Ledger mode={mode} />
        {value === undefined ? (
          <Summary mode={mode} />
        ) : mode === 'count' ? (
          <Pieces value={value} />
        ) : (
          <Amount value={value} />
        )}
      </div>
    </Dialog>
  );
}

/**
 * Each row jumps straight to its denomination, so the steps can be taken in any order, also back
 * from the summary.
 */
function Ledger({ mode }: { mode: Mode }) {
  const t = useLanguageStore((state) => state.t);
  const count = useDayClose((state) => state);
  const isDone = count.wizardStep === SUMMARY_STEP;
  return (
    <div className={style.ledger}>
      {DENOMINATIONS.map((value, at) => {
        // Zero cents show as a dash without a number of pieces, and the row counts as empty unless
        // it is the current one.
        const cents = wizardCentsOf(count, value);
        return (
          <button
            key={value}
            type="button"
            className={clsx(cents === 0 && at !== count.wizardStep && style.empty)}
            aria-current={at === count.wizardStep ? 'step' : undefined}
            onClick={() => count.setWizardStep(at)}
          >
            <span>
              {denominationLabel(t, value)}
              {mode === 'count' && cents > 0 && <small>{count.wizardCounts[value]} ×</small>}
            </span>
            <b>{cents > 0 ? formatChf(cents) : '—'}</b>
          </button>
        );
      })}
      <div className={clsx(style.running, isDone && style.done)}>
        <span>{t('dayclose_running_total')}</span>
        <b>{formatChf(runningTotalOf(count))}</b>
      </div>
    </div>
  );
}

/**
 * Forward needs no upper limit: these buttons are shown just while there is a denomination, so one
 * step more reaches the summary at the furthest.
 */
function Steps() {
  const t = useLanguageStore((state) => state.t);
  const { wizardStep, setWizardStep } = useDayClose((state) => state);
  return (
    <>
      <Button main disabled={wizardStep === 0} onPress={() => setWizardStep(wizardStep - 1)}>
        {t('back')}
      </Button>
      <Button kind="primary" main onPress={() => setWizardStep(wizardStep + 1)}>
        {t('dayclose_next')}
      </Button>
    </>
  );
}

/**
 * Null cents hide the sum beside the title; Amount uses this when the entry does not fit the
 * denomination.
 */
const Head = ({ title, cents, hint }: { title: string; cents: number | null; hint: string }) => (
  <>
    <div className={style.what}>
      <strong>{title}</strong>
      {cents !== null && <span>= {formatChf(cents)}</span>}
    </div>
    <p className={clsx(style.caution, hint.length > LONG_HINT && style.long)}>{hint}</p>
  </>
);

function Pieces({ value }: { value: number }) {
  const t = useLanguageStore((state) => state.t);
  // typeCount is not told the denomination, so what it stores depends on the step held in the
  // state. That step must match the value shown here.
  const { wizardStep, setWizardStep, wizardCounts, typeCount } = useDayClose((state) => state);
  const cents = useDayClose((state) => wizardCentsOf(state, value));
  // No pieces become an empty field with 0 as placeholder, so the first key does not land behind a
  // zero. The buttons beside it send text as typing does: from 4 pieces, minus sends "3".
  const pieces = wizardCounts[value] ?? 0;
  return (
    <SumEntry
      label={denominationLabel(t, value)}
      hidesLabel
      integerOnly
      subject={value}
      value={pieces ? String(pieces) : ''}
      placeholder="0"
      onChange={typeCount}
      onEnter={() => setWizardStep(wizardStep + 1)}
      head={<Head title={denominationLabel(t, value)} cents={cents} hint={t('dayclose_count_hint_qty')} />}
      frame={(field) => (
        <div className={style.pieces}>
          <Button icon={Minus} label="− 1" onPress={() => typeCount(String(pieces - 1))} />
          {field}
          <Button icon={Plus} label="+ 1" onPress={() => typeCount(String(pieces + 1))} />
        </div>
      )}
    >
      <Steps />
    </SumEntry>
  );
}

function Amount({ value }: { value: number }) {
  const t = useLanguageStore((state) => state.t);
  const { wizardStep, setWizardStep, wizardAmounts, typeCount } = useDayClose((state) => state);
  const cents = useDayClose((state) => wizardCentsOf(state, value));
  // An amount must be a whole multiple of its denomination: for 0.50 the divisor is 50, so 150
  // cents fit, while 130 leave 30 and count as odd. Rounding keeps the divisor whole, as fractions
  // of a franc have no exact binary form. Zero is never odd.
  const isOdd = cents % Math.round(value * 100) !== 0;
  // An odd amount changes the hint and hides the sum, but the step buttons stay usable.
  const hint = isOdd
    ? t('dayclose_amount_divisible_hint', { denom: denominationValue(value) })
    : t('dayclose_amount_hint');
  return (
    <SumEntry
      label={denominationLabel(t, value)}
      hidesLabel
      subject={value}
      value={wizardAmounts[value] ?? ''}
      onChange={typeCount}
      onEnter={() => setWizardStep(wizardStep + 1)}
      head={<Head title={denominationLabel(t, value)} cents={isOdd ? null : cents} hint={hint} />}
    >
      <Steps />
    </SumEntry>
  );
}

function Summary({ mode }: { mode: Mode }) {
  const t = useLanguageStore((state) => state.t);
  // Pieces and amounts are kept apart in the state, so each mode has its own apply action; calling
  // the other one would apply the wrong entries.
  const { setWizardStep, applyCountWizard, applyAmountWizard } = useDayClose((state) => state);
  // The same selector as in the ledger, so the two totals agree.
  const totalCents = useDayClose(runningTotalOf);
  return (
    <div className={style.summary}>
      <h3>{t('dayclose_summary_title')}</h3>
      <p className={style.result}>
        <span>{t('dayclose_counted_total')}</span>
        <b>{formatChf(totalCents)}</b>
      </p>
      <div className={style.next}>
        <Button main onPress={() => setWizardStep(SUMMARY_STEP - 1)}>
          {t('back')}
        </Button>
        <Button kind="primary" main onPress={mode === 'count' ? applyCountWizard : applyAmountWizard}>
          {t('dayclose_apply')}
        </Button>
      </div>
    </div>
  );
}
