import { useLanguageStore } from '../i18n/languageStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { Alert } from '../ui/dialogs/Alert.tsx';

interface Props {
  visible: boolean;
  /** Somebody decided to stay. */
  onClose: () => void;
  /** Right before the sign-out. */
  onLoggedOut: () => void;
}

/** Asks before signing out. Shifts cannot be ended here yet. */
export function EndShiftModal({ visible, onClose, onLoggedOut }: Props) {
  const t = useLanguageStore((state) => state.t);
  if (!visible) return null;
  const signOut = () => {
    onLoggedOut();
    void useAuthStore.getState().logout();
  };
  return (
    <Alert
      title={t('pos_logout')}
      message={t('end_shift_no_shift_body')}
      buttons={[
        { label: t('cancel'), kind: 'cancel', onPress: onClose },
        { label: t('pos_logout'), onPress: signOut },
      ]}
      dismissable
      onAnswer={(button) => button?.onPress?.()}
    />
  );
}
