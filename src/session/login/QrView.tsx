/*
 * Shows the QR code of a running phone sign-in with its remaining seconds or its error. The work
 * is done by startQrSignIn, which reports whole states into this component's state. The function
 * it returns is the effect's cleanup, so leaving the view ends the sign-in.
 */
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { QrCode } from '../../ui/QrCode.tsx';
import style from './QrView.module.css';
import { type QrSignIn, startQrSignIn } from './qrSignIn.ts';
import { SignInFrame } from './SignInFrame.tsx';

/** A code that somebody who is signed in on their phone scans. */
export function QrView({ onBack }: { onBack: () => void }) {
  const t = useLanguageStore((state) => state.t);
  // Counting up reruns the effect: React first stops the old sign-in, then starts the next, whose
  // first report is empty and so takes the old code and its seconds off the screen.
  const [round, setRound] = useState(0);
  const [{ url, secondsLeft, error }, setState] = useState<QrSignIn>({ url: '', secondsLeft: 0, error: '' });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round has a code of its own
  useEffect(() => startQrSignIn(setState), [round]);
  return (
    <SignInFrame subtitle={t('qr_login')} size="keypad">
      <p className={style.hint}>{t('qr_login_hint')}</p>
      <div className={style.code}>
        <QrCode value={url} size={220} />
      </div>
      <div className={style.state}>{error ? <ErrorText text={error} /> : secondsLeft > 0 && `${secondsLeft}s`}</div>
      <Button wide onPress={() => setRound(round + 1)}>
        {t('qr_refresh')}
      </Button>
      <Button kind="quiet" wide onPress={onBack}>
        {t('back')}
      </Button>
    </SignInFrame>
  );
}
