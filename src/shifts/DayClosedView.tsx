import clsx from 'clsx';
import { Clock, LockKeyhole } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert, showToast } from '../platform/notices.ts';
import { readDayClosedOpenError } from '../session/dayCloseGate.ts';
import { useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { dayClosedReopenMessage, reopenAllowedAtPending } from '../session/reopenMessage.ts';
import { Button } from '../ui/Button.tsx';
import { SumEntry } from '../ui/fields/SumEntry.tsx';
import style from './DayClosedView.module.css';
import { openRegisterWithOpeningCash, readOpeningCash } from './openRegister.ts';
import { once, useRunningWork } from './runningWork.ts';

/** Answers whether the register is open. */
async function open(openingCashCents: number): Promise<boolean> {
  const { t, language } = useLanguageStore.getState();
  try {
    await openRegisterWithOpeningCash(openingCashCents);
  } catch (error) {
    const refusal = readDayClosedOpenError(error);
    if (refusal) showAlert(t('day_closed_title'), dayClosedReopenMessage(t, refusal.reopenAllowedAt, language));
    else showToast(t('register_open_failed'), { error: true });
    return false;
  }
  await useRegisterStatusStore
    .getState()
    .refresh()
    .catch(() => {});
  showToast(t('register_opened'));
  return true;
}

/** In place of the selling screen after the day close: the next day begins with its opening cash. */
export function DayClosedView() {
  const { t, language } = useLanguageStore();
  const reopenAllowedAt = useRegisterStatusStore((state) => state.reopenAllowedAt);
  const isOpening = useRunningWork((state) => state.opening);
  const [text, setText] = useState('');
  const opensLater = reopenAllowedAtPending(reopenAllowedAt) !== null;
  const confirm = () => {
    const openingCashCents = readOpeningCash(text);
    if (openingCashCents === null) return showToast(t('register_enter_opening'));
    void once('opening', async () => {
      if (await open(openingCashCents)) setText('');
    });
  };
  return (
    <div className={style.view}>
      <div className={style.card}>
        <div className={style.beside}>
          <LockKeyhole />
          <h1>{t('register_closed')}</h1>
          <p>{t('register_open_hint')}</p>
          {opensLater && (
            <p className={style.later}>
              <Clock />
              <span>{dayClosedReopenMessage(t, reopenAllowedAt, language)}</span>
            </p>
          )}
        </div>
        <SumEntry
          label={t('register_opening_placeholder')}
          value={text}
          onChange={setText}
          hint={<span className={clsx(style.note, !text && style.without)}>{t('register_open_zero_hint')}</span>}
        >
          <Button kind={text ? 'go' : 'secondary'} main busy={isOpening} onPress={confirm}>
            {isOpening ? '…' : t('register_reopen')}
          </Button>
        </SumEntry>
      </div>
    </div>
  );
}
