/*
 * Asks for the cash in the drawer and a note, then ends the shift. Confirming goes through the
 * shared guard for running work to endShift, which saves, prints and signs out. The running state
 * lives outside this component, so the buttons stay right even if the dialog is left and shown
 * again. A refusal comes back as false and opens an alert on top.
 */
import { Info } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { typedAmountCents, typedNumber } from '../../money.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Alert } from '../../ui/dialogs/Alert.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { SumEntry } from '../../ui/fields/SumEntry.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { once, useRunningWork } from '../runningWork.ts';
import style from './EndShiftModal.module.css';
import { endShift } from './endShift.ts';

interface Props {
  staffName: string | null | undefined;
  onBack: () => void;
  onClose: () => void;
  /**
   * Handed on to endShift, which calls it after the attempt to print and before it signs out.
   */
  onLoggedOut: () => void;
}

/** What lies in the drawer when somebody goes home. */
export function ClosingCash({ staffName, onBack, onClose, onLoggedOut }: Props) {
  const t = useLanguageStore((state) => state.t);
  const isOnline = useOfflineQueueStore((state) => state.isOnline);
  const isEnding = useRunningWork(({ endingShift }) => endingShift);
  // Kept as typed, so a half-finished entry is not rewritten; it is converted to cents on
  // confirming.
  const [text, setText] = useState('');
  const [note, setNote] = useState('');
  const [hasFailed, setHasFailed] = useState(false);
  // NaN marks a text that cannot be read as a number, and the confirm button stays disabled until
  // it is corrected.
  const isAmount = text === '' || !Number.isNaN(typedNumber(text));
  // A second press while the shift is ending does nothing, because once returns early for work
  // that is already running. A false from endShift means that the shift goes on.
  const confirm = () =>
    void once('endingShift', async () => setHasFailed(!(await endShift(typedAmountCents(text), note, onLoggedOut))));
  // While the shift is ending no close handler is passed, so the dialog is not left halfway
  // through.
  return (
    <Dialog title={t('end_shift_title')} subtitle={staffName} size="entry" onClose={isEnding ? undefined : onClose}>
      <div className={style.beside}>
        <Field label={t('end_shift_note_label')}>
          <TextInput value={note} onChange={setNote} lines={3} placeholder={t('end_shift_note_placeholder')} />
        </Field>
        <Notice icon={Info} text={t('end_shift_hint')} />
      </div>
      <SumEntry label={t('end_shift_closing_cash')} value={text} onChange={setText}>
        <Button main disabled={isEnding} onPress={onBack}>
          {t('back')}
        </Button>
        <Button kind="primary" main busy={isEnding} disabled={!isAmount} onPress={confirm}>
          {t('end_shift_confirm_print')}
        </Button>
      </SumEntry>
      {/* Shown here and not with all others, which wait while the register is locked. */}
      {hasFailed && (
        <Alert
          title={t('error')}
          message={t(isOnline ? 'end_shift_failed' : 'end_shift_needs_connection')}
          buttons={[{ label: 'OK' }]}
          dismissable
          onAnswer={() => setHasFailed(false)}
        />
      )}
    </Dialog>
  );
}
