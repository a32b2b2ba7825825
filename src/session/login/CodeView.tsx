/*
 * Takes the code that completes a password sign-in and sends it to verify2FA together with the
 * temporary token from the password step. The Enter key and the confirm button share one submit,
 * which runs through useAttempt, so the busy mark, the error text and the dropping of outdated
 * answers come from there. A success changes nothing in this view; a refusal appears under the
 * field.
 */
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { useAuthStore } from '../authStore.ts';
import style from './Form.module.css';
import { SignInFrame } from './SignInFrame.tsx';
import { useAttempt } from './useAttempt.ts';

interface Props {
  tempToken: string;
  onBack: () => void;
}

/** The second factor after a password. */
export function CodeView({ tempToken, onBack }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [code, setCode] = useState('');
  const { busy, error, setError, attempt } = useAttempt();
  const submit = async () => {
    // Enter reaches submit without passing the button, so busy is checked here too: a second try
    // would make the first one's answer count for nothing. A code of blanks sends nothing and
    // shows no error.
    if (busy || !code.trim()) return;
    const result = await attempt(() => useAuthStore.getState().verify2FA(tempToken, code.trim()));
    // No result means that a newer try or leaving the view has overtaken this one, so its refusal
    // must not replace what is shown now.
    if (result && !result.success) setError(result.error);
  };
  return (
    <SignInFrame subtitle={t('pos_system')} size="form">
      <div className={style.form}>
        <p>{t('twofa_code_sent')}</p>
        <div className={style.last}>
          <Field label="2FA Code" error={error}>
            <TextInput
              value={code}
              onChange={setCode}
              keyboard="numeric"
              placeholder={t('example', { value: '123456' })}
              maxLength={6}
              large
              autoFocus
              onEnter={submit}
            />
          </Field>
        </div>
        <Button kind="primary" main busy={busy} onPress={submit}>
          {t('confirm')}
        </Button>
        <Button kind="quiet" onPress={onBack}>
          {t('back_to_login')}
        </Button>
      </div>
    </SignInFrame>
  );
}
