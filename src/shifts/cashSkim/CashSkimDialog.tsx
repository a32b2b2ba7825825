import { useEffect, useRef, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { typedAmountCents } from '../../money.ts';
import { showToast } from '../../platform/notices.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { ErrorText } from '../../ui/ErrorText.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { SumEntry } from '../../ui/fields/SumEntry.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { once, useRunningWork } from '../runningWork.ts';
import style from './CashSkimDialog.module.css';
import { settleEarlierSkim } from './openSkim.ts';
import { createSkim } from './skim.ts';

const NOTE_MAX = 200;

interface Props {
  /** What lies in the drawer. */
  amount: string;
  onClose: () => void;
}

/** How much was taken out of the drawer, and where it went. */
export function CashSkimDialog({ amount, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const isSkimming = useRunningWork(({ skimming }) => skimming);
  const [skim] = useState(createSkim);
  const [text, setText] = useState('');
  const [note, setNote] = useState('');
  const [errorKey, setErrorKey] = useState<string | null>(null);
  const isShown = useRef(true);
  useEffect(
    () => () => {
      isShown.current = false;
      void settleEarlierSkim();
    },
    [],
  );
  const cents = typedAmountCents(text);
  const confirm = () =>
    void once('skimming', async () => {
      setErrorKey(null);
      const { is, errorKey: failed = null } = await skim(cents, note);
      if (isShown.current) {
        setErrorKey(failed);
        if (is === 'booked') onClose();
      }
      // Whoever has left the dialog still hears that the books lack what they took.
      else if (is === 'refused' && failed) showToast(t(failed), { long: true, error: true });
    });
  return (
    <Dialog title={t('cash_skim_title')} size="entry" onClose={onClose}>
      <div className={style.beside}>
        <p>{t('cash_skim_current', { amount })}</p>
        <Field label={t('cash_skim_note_placeholder')}>
          <TextInput value={note} onChange={setNote} lines={3} maxLength={NOTE_MAX} />
        </Field>
        {errorKey && <ErrorText text={t(errorKey)} />}
      </div>
      <SumEntry
        label={t('cash_skim_amount_hint')}
        value={text}
        onChange={(typed) => {
          setText(typed);
          setErrorKey(null);
        }}
      >
        <Button main disabled={isSkimming} onPress={onClose}>
          {t('cancel')}
        </Button>
        <Button kind="primary" main busy={isSkimming} disabled={cents <= 0} onPress={confirm}>
          {t('cash_skim_confirm')}
        </Button>
      </SumEntry>
    </Dialog>
  );
}
