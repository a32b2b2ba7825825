import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { QrCode } from '../../ui/QrCode.tsx';
import type { HandoverRun } from './handoverRun.ts';
import style from './TableHandoverModal.module.css';

/** "48 20 17" */
export const inPairs = (code: string): string => code.replace(/(..)(?=.)/g, '$1 ');

const timeLeft = (ms: number): string => {
  const seconds = Math.ceil(ms / 1000);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
};

/** What the colleague types or scans at his own device. */
export function HandoverCodeView({ run }: { run: HandoverRun }) {
  const t = useLanguageStore((state) => state.t);
  const { code, selected, remainingMs, error } = useStore(run.store);
  useEffect(() => run.followCode(), [run]);
  if (!code) return null;
  const isValid = remainingMs > 0;
  return (
    <div className={style.code}>
      {isValid && <QrCode value={code.qrPayload} size={190} />}
      <div className={isValid ? undefined : style.expired}>
        <strong>{inPairs(code.code)}</strong>
        {isValid ? (
          <b>{t('handover_code_valid_for', { time: timeLeft(remainingMs) })}</b>
        ) : (
          <ErrorText text={t('handover_code_expired')} />
        )}
        <p>{t('handover_code_tables', { n: code.count || selected.length })}</p>
        <p className={style.hint}>{t('handover_code_hint')}</p>
        {error && <ErrorText text={t(error)} />}
      </div>
    </div>
  );
}
