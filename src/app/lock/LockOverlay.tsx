import { Lock, LogOut } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { keepAskingForStaff } from '../../session/login/keepAskingForStaff.ts';
import { StaffTiles } from '../../session/login/StaffTiles.tsx';
import { isDayCloseLock, useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { dayClosedReopenMessage, reopenAllowedAtPending } from '../../session/reopenMessage.ts';
import { LockScreensaver } from '../../session/screensaver/LockScreensaver.tsx';
import { useScreensaver } from '../../session/screensaver/useScreensaver.ts';
import { EndShiftModal } from '../../shifts/shiftEnd/EndShiftModal.tsx';
import { Button } from '../../ui/Button.tsx';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import style from './LockOverlay.module.css';
import { lockTiles } from './lockTiles.ts';
import { PinSetupView } from './PinSetupView.tsx';
import { UnlockView } from './UnlockView.tsx';

/** Covers the shell while the register is locked. What runs beneath goes on; only a sign-in takes it away. */
export function RegisterLockOverlay() {
  const t = useLanguageStore((state) => state.t);
  const isLocked = useAuthStore((state) => state.isLocked);
  const isLocking = useAuthStore((state) => state.isLocking);
  const orderWaits = useOrdersStore((state) => state.pendingOverlay !== null);
  const { saverVisible, poke } = useScreensaver(isLocked, orderWaits);
  if (!isLocked && !isLocking) return null;
  return (
    <>
      <div onPointerDownCapture={poke} onInputCapture={poke}>
        <Modal label={t('register_locked')} className={style.lock}>
          <div className={style.card}>
            <Lock className={style.symbol} />
            {isLocked ? <LockedView /> : <Spinner large label={t('register_lock')} />}
          </div>
        </Modal>
      </div>
      <LockScreensaver visible={saverVisible} onWake={poke} />
    </>
  );
}

interface Member {
  id: string;
  name: string;
  isSelf: boolean;
  hasPin: boolean;
}

function LockedView() {
  const { t, language } = useLanguageStore();
  const { user, staffList } = useAuthStore();
  const status = useRegisterStatusStore();
  const [member, setMember] = useState<Member>();
  const [signsOut, setSignsOut] = useState(false);
  const [staffAsked, setStaffAsked] = useState(false);
  useEffect(() => keepAskingForStaff(() => setStaffAsked(true)), []);

  const toTiles = () => setMember(undefined);
  if (member?.isSelf && !member.hasPin) return <PinSetupView name={member.name} onBack={toTiles} />;
  if (member) return <UnlockView member={member} onBack={toTiles} />;

  const reopenAllowedAt = status.known && isDayCloseLock(status) && reopenAllowedAtPending(status.reopenAllowedAt);
  const stay = () => setSignsOut(false);
  return (
    <>
      <h2>{t('register_locked')}</h2>
      <p className={style.hint}>{t('staff_switch_hint')}</p>
      {reopenAllowedAt && (
        <div className={style.notice}>
          <Notice text={dayClosedReopenMessage(t, reopenAllowedAt, language)} />
        </div>
      )}
      <div className={style.staff}>
        {staffList.length || staffAsked ? (
          <StaffTiles
            members={lockTiles(staffList, user)}
            badgeOf={({ id, isOwner }) => (id === user?.id ? t('staff_you') : isOwner ? t('role_owner') : undefined)}
            onPress={({ id, hasPin }, name) =>
              setMember({ id, name, isSelf: id === user?.id, hasPin: hasPin !== false })
            }
          />
        ) : (
          <Spinner large />
        )}
      </div>
      <Button icon={LogOut} onPress={() => setSignsOut(true)}>
        {t('pos_logout')}
      </Button>
      <EndShiftModal visible={signsOut} onClose={stay} onLoggedOut={stay} />
    </>
  );
}
