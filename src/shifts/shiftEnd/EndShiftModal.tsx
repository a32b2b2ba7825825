/*
 * Leads through signing out, one dialog for each step. After a check for open tables comes the
 * reminder, if there is one to show, and then the choice between just signing out and ending the
 * shift first. The step comes from useSignOutSteps, while the shift and whether it is ending come
 * from shared stores. The order of the early returns matters, since the shift can vanish while a
 * step is still shown.
 */
import { LogOut, Printer } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { useRunningWork } from '../runningWork.ts';
import { useShiftStore } from '../shiftStore.ts';
import { ClosingCash } from './ClosingCash.tsx';
import style from './EndShiftModal.module.css';
import { OpenTables } from './OpenTables.tsx';
import { useSignOutSteps } from './useSignOutSteps.ts';

interface Props {
  visible: boolean;
  /** Somebody decided to stay. */
  onClose: () => void;
  /** Right before the sign-out. */
  onLoggedOut: () => void;
}

/** Whoever signs out is reminded of their open tables, and may end their shift. Each showing begins anew. */
export const EndShiftModal = ({ visible, ...props }: Props) => visible && <SignOut {...props} />;

/**
 * Mounted just while the modal is visible, which is why its steps start from the beginning on each
 * showing.
 */
function SignOut({ onClose, onLoggedOut }: Omit<Props, 'visible'>) {
  const t = useLanguageStore((state) => state.t);
  const shift = useShiftStore(({ currentShift }) => currentShift);
  // Needed beside the shift itself: it holds the cash dialog in place between the end of the shift
  // and the end of printing.
  const isEnding = useRunningWork(({ endingShift }) => endingShift);
  const isOnline = useOfflineQueueStore((state) => state.isOnline);
  const { step, tableCount, goTo } = useSignOutSteps();

  // The caller is told first, so it can react before the user is gone from the session store.
  const signOut = () => {
    onLoggedOut();
    void useAuthStore.getState().logout();
  };
  // The constant type keeps the size as the literal that Dialog expects, and not as any text.
  const frame = { title: t('pos_logout'), size: 'entry', onClose } as const;
  const cancel = (
    <Button main wide onPress={onClose}>
      {t('cancel')}
    </Button>
  );
  // Cancel is offered here too, so nobody is held up by a check that takes long.
  if (step === 'checking')
    return (
      <Dialog {...frame} footer={cancel}>
        <div className={style.middle}>
          <Spinner large />
        </div>
      </Dialog>
    );
  if (step === 'tables') return <OpenTables count={tableCount} onDone={() => goTo('choice')} onClose={onClose} />;
  // The shift is gone as soon as it has ended, and its report still prints.
  if (step === 'endShift' && (shift || isEnding))
    return <ClosingCash staffName={shift?.staffName} onBack={() => goTo('choice')} {...{ onClose, onLoggedOut }} />;
  // Has to come after the cash dialog, or a shift that has just ended would bring up this text
  // while its report prints. Below this point the shift is certain to exist.
  if (!shift)
    return (
      <Dialog {...frame} footer={<FormButtons label={t('pos_logout')} onConfirm={signOut} onCancel={onClose} />}>
        <p className={style.middle}>{t('end_shift_no_shift_body')}</p>
      </Dialog>
    );
  // Clears the shift from this register's store without asking the service to end it, so it goes
  // on there.
  const signOutOnly = () => {
    useShiftStore.getState().reset();
    signOut();
  };
  return (
    <Dialog {...frame} subtitle={shift.staffName} footer={cancel}>
      <div className={style.ways}>
        <button type="button" onClick={signOutOnly}>
          <LogOut />
          <strong>{t('logout_only')}</strong>
          <span>{t('logout_only_hint')}</span>
        </button>
        <button type="button" disabled={!isOnline} onClick={() => goTo('endShift')}>
          <Printer />
          <strong>{t('logout_end_shift')}</strong>
          <span>{t(isOnline ? 'logout_end_shift_hint' : 'end_shift_needs_connection')}</span>
        </button>
      </div>
    </Dialog>
  );
}
