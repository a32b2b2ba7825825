/*
 * Shows a PIN entry, or a password form in its place, and hands what is entered to the matching
 * function of takeOver.ts. Both ways run through one useAttempt, so they share busy and error. A
 * returned text is a failure and is shown; after null this view does nothing more itself.
 */
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { PinEntry } from '../../session/login/PinEntry.tsx';
import { useAttempt } from '../../session/login/useAttempt.ts';
import { Button } from '../../ui/Button.tsx';
import style from './LockView.module.css';
import { PasswordForm } from './PasswordForm.tsx';
import { unlockWithPassword, unlockWithPin } from './takeOver.ts';

interface Props {
  /**
   * isSelf offers the password way, because unlockWithPassword signs in with the email of the user
   * in the auth store and never looks at this id.
   */
  member: { id: string; name: string; isSelf: boolean };
  onBack: () => void;
}

/** Takes the register over by PIN; whoever is signed in may use their password instead. */
export function UnlockView({ member, onBack }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [byPassword, setByPassword] = useState(false);
  const { busy, error, setError, attempt, end } = useAttempt();
  // Takes a function, not a promise, so that attempt decides when the takeover starts.
  const unlock = async (takeOver: () => Promise<string | null>) => {
    const failure = await attempt(takeOver);
    if (failure) setError(failure);
  };
  // Without clearing the shared error, the message about a wrong PIN would stand in the password
  // form too.
  const switchWay = () => {
    end();
    setByPassword(!byPassword);
    setError('');
  };
  return (
    <>
      <h2>{member.name}</h2>
      {byPassword ? (
        <PasswordForm
          hint={t('unlock_password_hint')}
          action={t('unlock_action')}
          busy={busy}
          error={error}
          onPassword={(password) => unlock(() => unlockWithPassword(password))}
        />
      ) : (
        <PinEntry
          hint={t('enter_pin_to_unlock')}
          busy={busy}
          error={error}
          onPin={(pin) => unlock(() => unlockWithPin(member.id, pin))}
        />
      )}
      <div className={style.links}>
        <Button kind="quiet" onPress={onBack}>
          {t('cancel')}
        </Button>
        {member.isSelf && (
          <Button kind="quiet" onPress={switchWay}>
            {t(byPassword ? 'unlock_use_pin' : 'unlock_use_password')}
          </Button>
        )}
      </div>
    </>
  );
}
