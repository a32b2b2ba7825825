import { useEffect, useRef, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { copyText } from '../../platform/clipboard.ts';
import { showToast } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { failureText } from '../../service/refusalText.ts';
import { Button } from '../../ui/Button.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { QrCode } from '../../ui/QrCode.tsx';
import style from './QrReceipt.module.css';

/** The receipt on the guest's phone. Its link is asked for once, when this shows first. */
export function QrReceipt({ orderId }: { orderId: string }) {
  const t = useLanguageStore((state) => state.t);
  const [link, setLink] = useState('');
  const [error, setError] = useState('');
  const [asking, setAsking] = useState(false);

  const ask = async () => {
    setAsking(true);
    setError('');
    try {
      const path = `/pos/receipts/${encodeURIComponent(orderId)}/qr`;
      const { data } = await api.post<{ url?: string; qrUrl?: string } | null>(path, { display: true });
      setLink(data?.url || data?.qrUrl || '');
    } catch (failure) {
      setError(failureText(failure));
    }
    setAsking(false);
  };
  const first = useRef(() => {});
  first.current = () => {
    if (!link && !asking) void ask();
  };
  useEffect(() => first.current(), []);

  const copy = async () => {
    await copyText(link);
    showToast(t('receipt_link_copied'));
  };
  return (
    <div className={style.panel}>
      {(link || asking) && <QrCode value={link} size={220} />}
      {link ? (
        <>
          <p>{t('receipt_qr_scan_hint')}</p>
          <Button onPress={copy}>{t('receipt_copy_link')}</Button>
          <p className={style.note}>{t('receipt_qr_valid')}</p>
        </>
      ) : (
        !asking && <Button onPress={ask}>{t('receipt_qr_generate')}</Button>
      )}
      {error && <ErrorText text={error} />}
    </div>
  );
}
