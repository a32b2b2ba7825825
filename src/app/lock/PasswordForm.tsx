import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './PasswordForm.module.css';

interface Props {
  hint: string;
  /** What the button does. */
  action: string;
  busy: boolean;
  error: string;
  /** When this is over, the typed password goes. */
  onPassword: (password: string) => Promise<void>;
}

export function PasswordForm({ hint, action, busy, error, onPassword }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [password, setPassword] = useState('');
  const submit = async () => {
    if (busy || !password) return;
    await onPassword(password);
    setPassword('');
  };
  return (
    <div className={style.form}>
      <Field label={t('password')} hint={hint} error={error}>
        <TextInput value={password} onChange={setPassword} secret autoFocus onEnter={submit} />
      </Field>
      <Button kind="primary" main wide busy={busy} disabled={!password} onPress={submit}>
        {action}
      </Button>
    </div>
  );
}
