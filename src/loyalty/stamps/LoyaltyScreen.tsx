import { Award, Minus, Plus } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { NotLoaded } from '../../ui/lists/NotLoaded.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import style from './LoyaltyScreen.module.css';
import type { LoyaltyProgress } from './loyaltyProgress.ts';
import { createStampsVisit, type SearchMode, type StampsVisit } from './stampsVisit.ts';

/** A customer's stamp card: how far it is, and what is done with it outside a sale. */
export function LoyaltyScreen() {
  const t = useLanguageStore((state) => state.t);
  const [visit] = useState(createStampsVisit);
  const { active, progress } = useStore(visit.store);
  useEffect(() => visit.open(), [visit]);
  if (active === null) return <Spinner large />;
  return (
    <div className={style.screen}>
      <ScreenHead title={t('loyalty_title')} />
      {active === 'unknown' ? (
        <NotLoaded icon={Award} hint={t('tuvo_call_err_network')} onRetry={() => void visit.askWhetherActive()} />
      ) : active ? (
        <div className={style.body}>
          <Search visit={visit} />
          {progress && (
            <>
              <div className={style.card}>
                <Stamps progress={progress} />
                {progress.rewardText && <Reward progress={progress} />}
              </div>
              <Actions progress={progress} visit={visit} />
            </>
          )}
        </div>
      ) : (
        <EmptyState icon={Award} title={t('loyalty_inactive')} hint={t('loyalty_activate_hint')} />
      )}
    </div>
  );
}

const MODES: { key: SearchMode; label: string }[] = [
  { key: 'email', label: 'E-Mail' },
  { key: 'userId', label: 'User-ID' },
];

function Search({ visit }: { visit: StampsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { mode, email, userId, progress, searching } = useStore(visit.store);
  const placeholder = mode === 'email' ? t('customer_email') : 'User-ID';
  return (
    <section className={style.search} aria-label={t('loyalty_search')}>
      <h2>{t('loyalty_search')}</h2>
      <Segments items={MODES} value={mode} onChange={(chosen) => visit.type({ mode: chosen })} />
      <TextInput
        key={mode}
        value={mode === 'email' ? email : userId}
        onChange={(typed) => visit.type({ [mode]: typed })}
        placeholder={placeholder}
        label={placeholder}
        keyboard={mode === 'email' ? 'email' : 'url'}
        codes
        awaitsKeys
        onEnter={() => void visit.search()}
      />
      <Button kind={progress ? 'secondary' : 'primary'} busy={searching} onPress={() => void visit.search()}>
        {t('confirm')}
      </Button>
    </section>
  );
}

function Stamps({ progress }: { progress: LoyaltyProgress }) {
  const t = useLanguageStore((state) => state.t);
  const { requiredStamps, currentStamps, completedCards } = progress;
  return (
    <Card title={t('loyalty_card')}>
      <ol className={style.cells}>
        {Array.from({ length: requiredStamps }, (_, place) => place + 1).map((number) => (
          <li key={number} className={number <= currentStamps ? style.full : undefined}>
            {number <= currentStamps ? '✓' : number}
          </li>
        ))}
      </ol>
      <p className={style.tally}>
        <b>{`${currentStamps} / ${requiredStamps} ${t('loyalty_stamps', { count: requiredStamps })}`}</b>
        {completedCards > 0 && <span>{`${completedCards} ${t('loyalty_completed', { count: completedCards })}`}</span>}
      </p>
    </Card>
  );
}

function Reward({ progress: { rewardText, freeRewards } }: { progress: LoyaltyProgress }) {
  const t = useLanguageStore((state) => state.t);
  const free = freeRewards > 0 && (
    <span className={style.free}>
      <Badge tone="violet" text={`${freeRewards}x ${t('loyalty_available')}`} />
    </span>
  );
  return (
    <Card title={t('loyalty_reward')} action={free}>
      <p className={style.reward}>{rewardText}</p>
    </Card>
  );
}

function Actions({ progress, visit }: { progress: LoyaltyProgress; visit: StampsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { count, acting, isOutdated } = useStore(visit.store);
  const hasReward = progress.freeRewards > 0;
  return (
    <Card title={t('loyalty_add_stamps')}>
      <div className={style.count}>
        <Button icon={Minus} label="− 1" onPress={() => visit.step(-1)} />
        <TextInput
          value={count}
          onChange={(typed) => visit.type({ count: typed })}
          label={t('loyalty_stamps')}
          keyboard="numeric"
          maxLength={2}
          large
        />
        <Button icon={Plus} label="+ 1" onPress={() => visit.step(1)} />
      </div>
      <Button main kind={hasReward ? 'secondary' : 'primary'} disabled={acting} onPress={() => void visit.addStamps()}>
        {t('loyalty_stamp_btn')}
      </Button>
      {hasReward && (
        <Button main kind="primary" disabled={acting || isOutdated} onPress={() => void visit.redeem()}>
          {t('loyalty_redeem')}
        </Button>
      )}
    </Card>
  );
}
