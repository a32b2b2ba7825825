import { LogOut, Printer } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { TableHandoverModal } from '../../tables/handover/TableHandoverModal.tsx';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { useRunningWork } from '../runningWork.ts';
import { useShiftStore } from '../shiftStore.ts';
import { ClosingCash } from './ClosingCash.tsx';
import style from './EndShiftModal.module.css';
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

function SignOut({ onClose, onLoggedOut }: Omit<Props, 'visible'>) {
  const t = useLanguageStore((state) => state.t);
  const shift = useShiftStore(({ currentShift }) => currentShift);
  const isEnding = useRunningWork(({ endingShift }) => endingShift);
  const { step, tableCount, goTo } = useSignOutSteps();
  const [handsOver, setHandsOver] = useState(false);

  const signOut = () => {
    onLoggedOut();
    void useAuthStore.getState().logout();
  };
  if (step === 'tables') {
    const toChoice = () => goTo('choice');
    return (
      <>
        <Dialog
          title={t('open_tables_title')}
          size="entry"
          onClose={onClose}
          footer={
            <>
              <Button main onPress={onClose}>
                {t('cancel')}
              </Button>
              <Button main onPress={toChoice}>
                {t('open_tables_later')}
              </Button>
              <Button kind="primary" main onPress={() => setHandsOver(true)}>
                {t('open_tables_handover_now')}
              </Button>
            </>
          }
        >
          <div className={style.middle}>
            <Notice
              text={
                <>
                  <strong>
                    {t(tableCount === 1 ? 'open_tables_hint_one' : 'open_tables_hint', { n: tableCount })}
                  </strong>
                  <br />
                  {t('open_tables_hint_body')}
                </>
              }
            />
          </div>
        </Dialog>
        <TableHandoverModal visible={handsOver} onClose={toChoice} />
      </>
    );
  }
  if (step === 'endShift' && (shift || isEnding))
    return <ClosingCash staffName={shift?.staffName} onBack={() => goTo('choice')} {...{ onClose, onLoggedOut }} />;

  const cancel = (
    <Button main wide={!!shift} onPress={onClose}>
      {t('cancel')}
    </Button>
  );
  if (step === 'checking')
    return (
      <Dialog title={t('pos_logout')} size="entry" onClose={onClose}>
        <div className={style.middle}>
          <Spinner large />
        </div>
      </Dialog>
    );
  if (!shift)
    return (
      <Dialog
        title={t('pos_logout')}
        size="entry"
        onClose={onClose}
        footer={
          <>
            {cancel}
            <Button kind="primary" main onPress={signOut}>
              {t('pos_logout')}
            </Button>
          </>
        }
      >
        <p className={style.middle}>{t('end_shift_no_shift_body')}</p>
      </Dialog>
    );
  const signOutOnly = () => {
    onLoggedOut();
    useShiftStore.getState().reset();
    void useAuthStore.getState().logout();
  };
  return (
    <Dialog title={t('pos_logout')} subtitle={shift.staffName} size="entry" onClose={onClose} footer={cancel}>
      <div className={style.ways}>
        <button type="button" onClick={signOutOnly}>
          <LogOut />
          <strong>{t('logout_only')}</strong>
          <span>{t('logout_only_hint')}</span>
        </button>
        <button type="button" onClick={() => goTo('endShift')}>
          <Printer />
          <strong>{t('logout_end_shift')}</strong>
          <span>{t('logout_end_shift_hint')}</span>
        </button>
      </div>
    </Dialog>
  );
}
