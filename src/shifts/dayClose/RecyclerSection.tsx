/*
 * Shows what the recycler holds now, what it held at the baseline and the income between them,
 * with one button that reads the machine and another that takes the income into the count. All
 * figures derive from the one state of the day close visit, and the warnings read the same state
 * to say why a figure is missing. Expected cash and the difference appear just for a user who may
 * see revenue.
 */
import clsx from 'clsx';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { knownChf } from '../../money.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { canSeeRevenue } from '../../session/signedInUser.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { differenceTone, signedAmount } from './count/CashBalance.tsx';
import style from './RecyclerSection.module.css';
import { useDayClose } from './useDayClose.ts';
import { expectedCentsOf, sinceDateOf } from './visit/dayCloseVisit.ts';
import { incomeCentsOf, isTakeoverBlocked } from './visit/recyclerTakeover.ts';

/** What the cash recycler took in today, to be taken into the count. Absent without a machine. */
export function RecyclerSection() {
  const t = useLanguageStore((state) => state.t);
  // The whole state is taken because the helpers below each want it entire, so any change to the
  // visit renders this section again.
  const state = useDayClose((all) => all);
  const seesRevenue = useAuthStore(({ user }) => canSeeRevenue(user));
  const { recyclerConfig, recyclerNow, recyclerReading } = state;
  // The hooks stay above this return: React needs them in the same order at each render, with or
  // without a machine.
  if (!recyclerConfig) return null;
  // Income and expected cash can both be null, and then the difference line is left out. With
  // 31500 against 32000 it shows -500 cents in the tone of a missing amount.
  const incomeCents = incomeCentsOf(state);
  const expectedCents = expectedCentsOf(state);
  const isBlocked = isTakeoverBlocked(state);
  // CountModes tests the same two conditions and steps back when a takeover is possible, so the
  // two components do not both offer a primary button.
  const isNextStep = !state.countMode && !state.statusLocked;
  return (
    <section className={style.recycler}>
      <header>
        <strong>{t('cashrecycler_settings_title')}</strong>
        <Button
          busy={recyclerReading}
          onPress={() => void state.loadRecyclerInventory(recyclerConfig, sinceDateOf(state))}
        >
          {t('cashrecycler_stock_read_now')}
        </Button>
      </header>
      <dl>
        <Line
          text={t('cashrecycler_close_now')}
          time={state.recyclerNowTime}
          value={knownChf(recyclerNow?.totalCents)}
        />
        <Line text={t('cashrecycler_close_baseline')} time={state.baselineTime} value={knownChf(state.baselineCents)} />
        <Line strong text={t('cashrecycler_close_income')} value={knownChf(incomeCents)} />
        {seesRevenue && <Line text={t('cashrecycler_close_expected')} value={knownChf(expectedCents)} />}
        {seesRevenue && incomeCents !== null && expectedCents !== null && (
          <Line
            text={t('close_difference')}
            value={signedAmount(incomeCents - expectedCents)}
            tone={differenceTone(incomeCents - expectedCents)}
          />
        )}
      </dl>
      <Warnings />
      <Button
        kind={isNextStep && !isBlocked ? 'primary' : 'secondary'}
        wide
        disabled={isBlocked}
        onPress={state.applyRecyclerTakeover}
      >
        {t('cashrecycler_close_take')}
      </Button>
      {state.takeoverTime && (
        <p className={style.badges}>
          <Badge text={t('cashrecycler_close_taken_badge', { time: state.takeoverTime })} />
          {state.takeoverAdjusted && <Badge tone="warning" text={t('cashrecycler_close_adjusted_badge')} />}
        </p>
      )}
    </section>
  );
}

interface LineProps {
  text: string;
  time?: string;
  value: string;
  strong?: boolean;
  /**
   * A CSS class name as differenceTone returns it, not a colour.
   */
  tone?: string | undefined;
}

const Line = ({ text, time, value, strong, tone }: LineProps) => (
  <div className={clsx(strong && style.strong)}>
    <dt>{text}</dt>
    <dd className={style.time}>{time}</dd>
    <dd className={tone}>{value}</dd>
  </div>
);

/** Why the income cannot be taken over. */
function Warnings() {
  const t = useLanguageStore((state) => state.t);
  const { recyclerError, baselineCents, recyclerNow, recyclerReading } = useDayClose((state) => state);
  // Undefined before a reading and an empty string when nothing is unmapped; both are falsy, so
  // neither gives a warning.
  const unknown = recyclerNow?.unmapped.map(({ key }) => key).join(', ');
  // A missing baseline is told just when no error explains it and no reading is under way that
  // might still bring it.
  const texts = [
    recyclerError && t(recyclerError),
    baselineCents === null && !recyclerError && !recyclerReading && t('cashrecycler_close_no_baseline'),
    unknown && `${t('cashrecycler_stock_unmapped')}: ${unknown} — ${t('cashrecycler_stock_unmapped_hint')}`,
  ];
  return texts.map(
    (text) =>
      text && (
        <p key={text} className={style.warning}>
          {text}
        </p>
      ),
  );
}
