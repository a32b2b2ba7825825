import { Check, Monitor } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { api } from '../../service/api.ts';
import { failureText } from '../../service/refusalText.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Button } from '../../ui/Button.tsx';
import { useAfterSaleStore } from './afterSaleStore.ts';
import style from './OrderDisplayButton.module.css';
import { useLateError } from './useLateError.ts';

interface Sent {
  pickupNumber?: string | number | null;
}

/** Sends the order to the screen on which guests see what is ready; only where the location has one. */
export function OrderDisplayButton({ orderId }: { orderId: string }) {
  const t = useLanguageStore((state) => state.t);
  const location = useAuthStore((state) => state.user?.location);
  const [sending, setSending] = useState(false);
  const [sent, setSent] = useState<Sent>();
  const [error, setError] = useLateError();
  if (!location?.displayToken || location.posDisplaySendEnabled === false) return null;

  const send = async () => {
    setSending(true);
    setError('');
    try {
      const path = `/pos/orders/${encodeURIComponent(orderId)}/display`;
      const waitsFor = useAfterSaleStore.getState().sale?.sold.queuedAs;
      const { data } = await api.post<Sent | null>(path, undefined, { waitsFor });
      setSent(data ?? {});
    } catch (failure) {
      setError(failureText(failure));
    }
    setSending(false);
  };
  return (
    <Button icon={sent ? Check : Monitor} busy={sending} disabled={!!sent} onPress={send}>
      <span className={style.text}>
        {t(sent ? 'sent_to_display' : 'send_to_display')}
        {sent?.pickupNumber != null && (
          <b>
            {t('pickup_number')} {sent.pickupNumber}
          </b>
        )}
        {error && <em role="alert">{error}</em>}
      </span>
    </Button>
  );
}
