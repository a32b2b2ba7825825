/*
 * Signs in one chosen member by PIN. PinEntry collects the digits and calls signIn once the PIN is
 * complete; useAttempt runs loginWithPin with the member's id, and its busy mark and error go back
 * down to PinEntry.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { useAuthStore } from '../authStore.ts';
import { PinEntry } from './PinEntry.tsx';
import { SignInFrame } from './SignInFrame.tsx';
import { useAttempt } from './useAttempt.ts';

interface Props {
  member: { id: string; name: string };
  onBack: () => void;
}

export function PinView({ member, onBack }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { busy, error, setError, attempt } = useAttempt();
  // PinEntry waits for this promise before it clears the dots, so it must not settle before the
  // attempt has.
  const signIn = async (pin: string) => {
    const result = await attempt(() => useAuthStore.getState().loginWithPin(member.id, pin));
    if (result && !result.success) setError(result.error);
  };
  return (
    <SignInFrame subtitle={member.name} size="keypad">
      <PinEntry hint={t('enter_pin')} busy={busy} error={error} onPin={signIn} />
      <Button kind="quiet" onPress={onBack}>
        {t('other_user')}
      </Button>
    </SignInFrame>
  );
}
