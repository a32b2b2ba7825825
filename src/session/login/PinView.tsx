import { useEffect, useRef, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after, type Stop } from '../../platform/clock.ts';
import { Button } from '../../ui/Button.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { NumericPad } from '../../ui/Keypad.tsx';
import { PinDots } from '../../ui/PinDots.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { useAuthStore } from '../authStore.ts';
import style from './PinView.module.css';
import { SignInFrame } from './SignInFrame.tsx';
import { useAttempt } from './useAttempt.ts';

const LENGTH = 4;
/** Lets the last dot show before the check begins. */
const SUBMIT_DELAY_MS = 100;

interface Props {
  member: { id: string; name: string };
  onBack: () => void;
}

export function PinView({ member, onBack }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [pin, setPin] = useState('');
  const { busy, error, setError, attempt } = useAttempt();
  const stopWaiting = useRef<Stop>(undefined);
  useEffect(() => () => stopWaiting.current?.(), []);

  const submit = async (typed: string) => {
    const result = await attempt(() => useAuthStore.getState().loginWithPin(member.id, typed));
    if (!result || result.success) return;
    setError(result.error);
    setPin((current) => (current === typed ? '' : current));
  };
  const change = (text: string) => {
    const digits = text.replace(/\D/g, '').slice(0, LENGTH);
    setPin(digits);
    stopWaiting.current?.();
    if (digits.length === LENGTH) stopWaiting.current = after(SUBMIT_DELAY_MS, () => submit(digits));
  };
  return (
    <SignInFrame subtitle={member.name} size="keypad">
      <p className={style.hint}>{t('enter_pin')}</p>
      <PinDots filled={pin.length} />
      <div className={style.state}>{busy ? <Spinner /> : error && <ErrorText text={error} />}</div>
      <div className={style.keypad}>
        <NumericPad value={pin} onChange={change} integerOnly />
      </div>
      <Button kind="quiet" onPress={onBack}>
        {t('other_user')}
      </Button>
    </SignInFrame>
  );
}
