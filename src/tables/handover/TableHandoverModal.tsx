import { CircleCheck, CircleSlash, KeyRound, type LucideIcon, QrCode, Users } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { HandoverClaim } from './HandoverClaim.tsx';
import { HandoverCodeView } from './HandoverCodeView.tsx';
import { HandoverColleagues, HandoverPin } from './HandoverColleagues.tsx';
import { HandoverTables } from './HandoverTables.tsx';
import { createHandoverRun, type HandoverRun, type HandoverStep } from './handoverRun.ts';
import style from './TableHandoverModal.module.css';

interface Props {
  visible: boolean;
  onClose: () => void;
  /** Tables have changed hands. */
  onChanged?: () => void;
  /** Chosen at first; all, when not given. */
  preselectOrderIds?: readonly string[] | undefined;
}

/** Gives open tables to a colleague, or takes over his. */
export const TableHandoverModal = ({ visible, ...props }: Props) => visible && <Handover {...props} />;

const TITLES: Readonly<Record<HandoverStep, string>> = {
  menu: 'handover_title',
  tables: 'handover_my_tables',
  colleague: 'handover_choose_colleague',
  pin: 'handover_pin_title',
  code: 'handover_code_title',
  claim: 'handover_menu_code_enter',
  done: 'handover_title',
};

function Handover({ onClose, onChanged, preselectOrderIds = [] }: Omit<Props, 'visible'>) {
  const t = useLanguageStore((state) => state.t);
  const tell = useRef(onChanged);
  tell.current = onChanged;
  const [run] = useState(() =>
    createHandoverRun({ preselected: preselectOrderIds, onChanged: () => tell.current?.() }),
  );
  const { step, busy, unsupported, colleague, orders } = useStore(run.store);
  useEffect(() => run.open(), [run]);
  const isEnd = unsupported || step === 'done';
  const hasNext = step === 'code' || step === 'claim' || (step === 'tables' && !!orders?.length);
  return (
    <Dialog
      title={t(TITLES[step], { name: colleague?.name ?? '' })}
      size="steps"
      onClose={onClose}
      onBack={isEnd || busy || step === 'menu' ? undefined : run.back}
      busy={busy && step === 'pin'}
      footer={
        isEnd ? (
          <Button kind="primary" main onPress={onClose}>
            {t('close')}
          </Button>
        ) : (
          hasNext && <Next run={run} />
        )
      }
    >
      {unsupported ? (
        <EmptyState icon={CircleSlash} title={t('server_feature_unsupported')} />
      ) : (
        <Step run={run} step={step} />
      )}
    </Dialog>
  );
}

function Step({ run, step }: { run: HandoverRun; step: HandoverStep }) {
  const { done, doneHint } = useStore(run.store);
  switch (step) {
    case 'menu':
      return <Menu run={run} />;
    case 'tables':
      return <HandoverTables run={run} />;
    case 'colleague':
      return <HandoverColleagues run={run} />;
    case 'pin':
      return <HandoverPin run={run} />;
    case 'code':
      return <HandoverCodeView run={run} />;
    case 'claim':
      return <HandoverClaim run={run} />;
    case 'done':
      return (
        <div className={style.done}>
          <EmptyState icon={CircleCheck} title={done} hint={doneHint} />
        </div>
      );
  }
}

/** The next step, where it is a button. */
function Next({ run }: { run: HandoverRun }) {
  const t = useLanguageStore((state) => state.t);
  const { step, mode, busy, selected, remainingMs, claimCode } = useStore(run.store);
  if (step === 'tables')
    return (
      <Button kind="primary" main busy={busy} disabled={!selected.length} onPress={run.next}>
        {t(mode === 'code' ? 'handover_menu_code_create' : 'handover_next')}
      </Button>
    );
  if (step === 'code')
    return (
      <>
        <small className={style.hint}>{t('handover_code_single_use')}</small>
        <Button
          kind={remainingMs > 0 ? 'secondary' : 'primary'}
          main
          busy={busy}
          onPress={() => void run.requestCode()}
        >
          {t('handover_code_new')}
        </Button>
      </>
    );
  return (
    <Button kind="primary" main busy={busy} disabled={claimCode.length < 6} onPress={() => void run.submitClaim()}>
      {t('handover_claim_button')}
    </Button>
  );
}

function Menu({ run }: { run: HandoverRun }) {
  return (
    <div className={style.ways}>
      <Way icon={Users} name="handover_menu_colleague" onPress={() => run.begin('colleague')} />
      <Way icon={QrCode} name="handover_menu_code_create" onPress={() => run.begin('code')} />
      <Way icon={KeyRound} name="handover_menu_code_enter" onPress={run.beginClaim} />
    </div>
  );
}

function Way({ icon: Icon, name, onPress }: { icon: LucideIcon; name: string; onPress: () => void }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <button type="button" onClick={onPress}>
      <Icon />
      <span>
        <b>{t(name)}</b>
        <span className={style.hint}>{t(`${name}_hint`)}</span>
      </span>
    </button>
  );
}
