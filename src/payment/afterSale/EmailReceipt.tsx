import { Check } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { api } from '../../service/api.ts';
import { sendChoice } from '../../service/openChoices.ts';
import { failureText } from '../../service/refusalText.ts';
import { Button } from '../../ui/Button.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './EmailReceipt.module.css';
import { useLateError } from './useLateError.ts';

/** The receipt by e-mail, and what the guest allows the shop to do with the address. */
export function EmailReceipt({ orderId }: { orderId: string }) {
  const t = useLanguageStore((state) => state.t);
  const [typed, setTyped] = useState('');
  const [saveForMarketing, setSaveForMarketing] = useState(false);
  const [wantsNews, setWantsNews] = useState(false);
  const [state, setState] = useState<'open' | 'sending' | 'sent'>('open');
  const [error, setError] = useLateError();
  const email = typed.trim();

  const send = async () => {
    if (!email || state === 'sending') return;
    setState('sending');
    setError('');
    const optIn = wantsNews && { marketingOptIn: true, optInEmail: email };
    try {
      const path = `/pos/receipts/${encodeURIComponent(orderId)}/email`;
      const body = { email, saveForMarketing, ...optIn };
      await sendChoice(path, body, (headers) => api.post(path, body, { headers }));
      setState('sent');
    } catch (failure) {
      setError(failureText(failure, 'email_send_failed'));
      setState('open');
    }
  };
  if (state === 'sent')
    return (
      <p className={style.sent}>
        <Check /> {t('receipt_email_sent')}
      </p>
    );
  return (
    <div className={style.form}>
      <TextInput
        label={t('receipt_email_placeholder')}
        placeholder={t('receipt_email_placeholder')}
        keyboard="email"
        value={typed}
        onChange={setTyped}
        onEnter={send}
      />
      <Button wide busy={state === 'sending'} disabled={!email} onPress={send}>
        {t('receipt_email_send')}
      </Button>
      {error && <ErrorText text={error} />}
      <Switch label={t('receipt_email_marketing')} checked={saveForMarketing} onChange={setSaveForMarketing} />
      <Switch label={t('receipt_optin_label')} checked={wantsNews} onChange={setWantsNews} />
    </div>
  );
}
