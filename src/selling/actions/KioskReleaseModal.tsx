import clsx from 'clsx';
import { useEffect, useEffectEvent, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { every, now } from '../../platform/clock.ts';
import { api } from '../../service/api.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import style from './KioskReleaseModal.module.css';
import { formatRemaining, type KioskReleaseResult, requestKioskReleaseCode } from './kioskRelease.ts';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** Gives the code that lets a buyer past the age check of the kiosk: a new one each time it opens. */
export const KioskReleaseModal = ({ visible, onClose }: Props) => (visible ? <KioskRelease onClose={onClose} /> : null);

function KioskRelease({ onClose }: Pick<Props, 'onClose'>) {
  const t = useLanguageStore((state) => state.t);
  /** None while the request runs. */
  const [result, setResult] = useState<KioskReleaseResult>();
  const [time, setTime] = useState(now);

  async function request() {
    setResult(undefined);
    const next = await requestKioskReleaseCode(api.post);
    setTime(now());
    setResult(next);
  }
  const requestFirst = useEffectEvent(request);
  useEffect(() => void requestFirst(), []);

  const hasCode = result?.ok === true;
  useEffect(() => (hasCode ? every(1000, () => setTime(now())) : undefined), [hasCode]);

  const remainingMs = hasCode ? result.expiresAtMs - time : 0;
  const expired = remainingMs <= 0;
  return (
    <Dialog
      title={t('kiosk_release_title')}
      onClose={onClose}
      footer={
        <>
          <Button main onPress={onClose}>
            {t('close')}
          </Button>
          {result && expired && (
            <Button kind="primary" main onPress={request}>
              {t('kiosk_release_new')}
            </Button>
          )}
        </>
      }
    >
      <div className={style.content}>
        {!result && <Spinner large />}
        {hasCode && (
          <>
            <p>{t('kiosk_release_hint')}</p>
            <output className={clsx(style.code, expired && style.expired)} aria-label={[...result.code].join(' ')}>
              {result.code}
            </output>
            {expired ? (
              <ErrorText text={t('kiosk_release_expired')} />
            ) : (
              <p>{t('kiosk_release_valid', { time: formatRemaining(remainingMs) })}</p>
            )}
            {result.createdByName && (
              <p className={style.by}>{t('kiosk_release_by', { name: result.createdByName })}</p>
            )}
          </>
        )}
        {result?.ok === false && <ErrorText text={t(`kiosk_release_${result.reason}`)} />}
      </div>
    </Dialog>
  );
}
