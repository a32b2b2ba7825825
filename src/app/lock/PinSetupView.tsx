import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { PinEntry } from '../../session/login/PinEntry.tsx';
import { useAttempt } from '../../session/login/useAttempt.ts';
import { Button } from '../../ui/Button.tsx';
import style from './LockView.module.css';
import { PasswordForm } from './PasswordForm.tsx';
import { unlockWithNewPin } from './takeOver.ts';

interface Props {
  name: string;
  onBack: () => void;
}

/** Whoever is signed in and has no PIN chooses one, repeats it, and confirms with the password. */
export function PinSetupView({ name, onBack }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [chosen, setChosen] = useState('');
  const [repeated, setRepeated] = useState(false);
  const { busy, error, setError, attempt } = useAttempt();
  const choose = (pin: string) => {
    setChosen(pin);
    setError('');
  };
  const repeat = (pin: string) => {
    if (pin === chosen) return setRepeated(true);
    setChosen('');
    setError(t('lock_pin_mismatch'));
  };
  const save = async (password: string) =>
    setError((await attempt((isWanted) => unlockWithNewPin(chosen, password, isWanted))) ?? '');
  return (
    <>
      <h2>{name}</h2>
      {repeated ? (
        <PasswordForm
          hint={t('lock_pin_setup_password_hint')}
          action={t('save_pin')}
          busy={busy}
          error={error}
          onPassword={save}
        />
      ) : (
        <PinEntry
          hint={t(chosen ? 'lock_pin_confirm_hint' : 'lock_pin_setup_hint')}
          error={error}
          takeDelayMs={120}
          onPin={chosen ? repeat : choose}
        />
      )}
      <div className={style.links}>
        <Button kind="quiet" onPress={onBack}>
          {t('cancel')}
        </Button>
      </div>
    </>
  );
}
