/*
 * Takes the counted cash as a single sum. Typing changes a draft in the day close state, and Enter
 * or the apply button makes it the count; cancelling closes without applying.
 */
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { SumEntry } from '../../../ui/fields/SumEntry.tsx';
import { useDayClose } from '../useDayClose.ts';

/** The cash as one total, for whoever has counted it already. */
export function TotalDialog() {
  const t = useLanguageStore((state) => state.t);
  // typeCount also serves the count by denomination, so the manual dialog must have been opened
  // through the state before anything is typed.
  const { manualEntry, typeCount, applyManual, closeModal } = useDayClose((state) => state);
  return (
    <Dialog title={t('close_mode_manual')} size="sum" onClose={closeModal}>
      <SumEntry
        label={t('close_manual_total_label')}
        value={manualEntry}
        onChange={typeCount}
        hint={t('close_manual_total_hint')}
        onEnter={applyManual}
      >
        <Button main onPress={closeModal}>
          {t('cancel')}
        </Button>
        <Button kind="primary" main onPress={applyManual}>
          {t('dayclose_apply')}
        </Button>
      </SumEntry>
    </Dialog>
  );
}
