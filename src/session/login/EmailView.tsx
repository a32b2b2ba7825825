/*
 * Signs in with e-mail and password, and offers the ways to the PIN and QR sign-ins. The parent
 * holds both texts and gets each keystroke through the callbacks, while the busy mark and the
 * error live in useAttempt. An answer from login ends in one of three ways: nothing more to do
 * here, a temporary token handed up for the second factor, or an error under the password.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { useAuthStore } from '../authStore.ts';
import style from './Form.module.css';
import { SignInFrame } from './SignInFrame.tsx';
import { useAttempt } from './useAttempt.ts';

interface Props {
  email: string;
  password: string;
  onEmail: (email: string) => void;
  onPassword: (password: string) => void;
  /** The password was right, and the account asks for a code. */
  onSecondFactor: (tempToken: string) => void;
  onPin: () => void;
  onQr: () => void;
}

export function EmailView({ email, password, onEmail, onPassword, onSecondFactor, onPin, onQr }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Without a location this register counts as new, which puts the notice above the fields.
  const isNew = useAuthStore((state) => !state.posLocationId);
  const { busy, error, setError, attempt } = useAttempt();
  const submit = async () => {
    if (busy) return;
    // Blanks alone count as empty in both fields. What is sent differs: " a@b " goes out as "a@b",
    // but a password keeps its outer blanks, since they may belong to it.
    if (!email.trim() || !password.trim()) return setError(t('enter_email_password'));
    const result = await attempt(() => useAuthStore.getState().login(email.trim(), password));
    if (!result || result.success) return;
    // A request for the second factor also comes as a result without success, so it must be told
    // apart before the error is read. Should it carry no token, it is treated as a failure, with
    // the general text if it has no error of its own.
    if ('requires2FA' in result && result.tempToken) onSecondFactor(result.tempToken);
    else setError('error' in result ? result.error : t('login_error'));
  };
  return (
    <SignInFrame subtitle={t('pos_system')} size="form">
      <div className={style.form}>
        {isNew && <Notice text={t('login_new_register')} />}
        <Field label={t('login_email')}>
          <TextInput value={email} onChange={onEmail} keyboard="email" placeholder="name@example.ch" onEnter={submit} />
        </Field>
        <div className={style.last}>
          <Field label={t('login_password')} error={error}>
            <TextInput
              value={password}
              onChange={onPassword}
              secret
              placeholder={t('login_password')}
              onEnter={submit}
            />
          </Field>
        </div>
        <Button kind="primary" main busy={busy} onPress={submit}>
          {t('login_button')}
        </Button>
        <div className={style.others}>
          <Button onPress={onPin}>{t('login_with_pin')}</Button>
          <Button onPress={onQr}>{t('qr_login')}</Button>
        </div>
      </div>
    </SignInFrame>
  );
}
