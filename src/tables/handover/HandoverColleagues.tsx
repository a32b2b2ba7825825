import { Users } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { PinEntry } from '../../session/login/PinEntry.tsx';
import { StaffTiles } from '../../session/login/StaffTiles.tsx';
import { Button } from '../../ui/Button.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import type { HandoverRun } from './handoverRun.ts';
import style from './TableHandoverModal.module.css';

/** Who takes the tables over. */
export function HandoverColleagues({ run }: { run: HandoverRun }) {
  const t = useLanguageStore((state) => state.t);
  const { colleagues, busy, error } = useStore(run.store);
  if (busy) return <Spinner large />;
  if (!colleagues.length)
    return (
      <EmptyState
        icon={Users}
        title={t(error ?? 'handover_no_colleagues')}
        action={error && <Button onPress={() => void run.loadColleagues()}>{t('handover_retry')}</Button>}
      />
    );
  const members = colleagues.map((each) => ({ ...each, name: each.name || t('handover_colleague_unnamed') }));
  return <StaffTiles members={members} columns={3} badgeOf={() => undefined} onPress={run.choose} />;
}

/** The colleague says yes with his PIN. */
export function HandoverPin({ run }: { run: HandoverRun }) {
  const t = useLanguageStore((state) => state.t);
  const { colleague, selected, busy, error } = useStore(run.store);
  return (
    <div className={style.entry} inert={busy}>
      <PinEntry
        hint={t('handover_pin_hint', { n: selected.length, name: colleague?.name ?? '' })}
        busy={busy}
        error={error ? t(error) : ''}
        onType={run.forgetError}
        onPin={run.submitPin}
      />
    </div>
  );
}
