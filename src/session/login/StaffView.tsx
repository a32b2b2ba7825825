/*
 * Lets people pick themselves from the staff list, or go on to the QR or e-mail sign-in. The list
 * comes from the auth store and is not fetched here, so the tiles appear when the store is filled.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { useAuthStore } from '../authStore.ts';
import { SignInFrame } from './SignInFrame.tsx';
import { StaffTiles } from './StaffTiles.tsx';
import style from './StaffView.module.css';

interface Props {
  /**
   * The name is the one on the tile, so somebody without a name arrives with the general staff
   * text instead of an empty one.
   */
  onMember: (member: { id: string; name: string }) => void;
  onQr: () => void;
  onEmail: () => void;
}

export function StaffView({ onMember, onQr, onEmail }: Props) {
  const t = useLanguageStore((state) => state.t);
  // An empty list has two meanings: with a location the people are still being loaded, without one
  // the register is new.
  const { staffList, posLocationId } = useAuthStore();
  return (
    <SignInFrame subtitle={t('pos_system')}>
      <h2 className={style.title}>{t('select_user_label')}</h2>
      {staffList.length ? (
        <div className={style.people}>
          <StaffTiles members={staffList} onPress={({ id }, name) => onMember({ id, name })} />
        </div>
      ) : (
        <p className={style.loading}>{t(posLocationId ? 'loading_users' : 'login_new_register')}</p>
      )}
      <div className={style.links}>
        <Button kind="quiet" onPress={onQr}>
          {t('qr_login')}
        </Button>
        <Button kind="quiet" onPress={onEmail}>
          {t('login_with_email')}
        </Button>
      </div>
    </SignInFrame>
  );
}
