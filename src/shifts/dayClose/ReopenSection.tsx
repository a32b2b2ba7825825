/*
 * Tells that the register is closed and from when it may be opened, and asks for the opening cash
 * in a dialog. Whether the dialog is open is local state, but the typed sum lives in the visit,
 * where handleOpenRegister finds it. Closing the dialog therefore does not clear the sum.
 */
import { LockKeyholeOpen } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useRegisterStatusStore } from '../../session/registerStatusStore.ts';
import { dayClosedReopenMessage, reopenAllowedAtPending } from '../../session/reopenMessage.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { SumEntry } from '../../ui/fields/SumEntry.tsx';
import { useRunningWork } from '../runningWork.ts';
import style from './ReopenSection.module.css';
import { handleOpenRegister } from './registerActions.ts';
import { useDayClose, useDayCloseVisit } from './useDayClose.ts';

/** The register is closed: the next day begins with its opening cash, but nobody has to hurry to it. */
export function ReopenSection() {
  const { t, language } = useLanguageStore();
  const [isTyping, setTyping] = useState(false);
  // This time is only told: the button below stays enabled while it is pending.
  const opensAt = reopenAllowedAtPending(useRegisterStatusStore(({ reopenAllowedAt }) => reopenAllowedAt));
  return (
    <section className={style.reopen}>
      <p>{t('register_open_hint')}</p>
      {opensAt && <p className={style.later}>{dayClosedReopenMessage(t, opensAt, language)}</p>}
      <Button icon={LockKeyholeOpen} onPress={() => setTyping(true)}>
        {t('register_reopen')}
      </Button>
      {isTyping && <OpeningDialog onClose={() => setTyping(false)} />}
    </section>
  );
}

function OpeningDialog({ onClose }: { onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const visit = useDayCloseVisit();
  // An empty entry is allowed. It merely turns the button from 'go' to secondary, and the hint
  // speaks of zero.
  const { openingInput, setOpeningInput } = useDayClose((state) => state);
  // Read from the shared store of running work, so the button is still busy when the dialog is
  // closed and opened again during an opening.
  const isOpening = useRunningWork(({ opening }) => opening);
  return (
    <Dialog title={t('register_reopen')} size="sum" onClose={onClose}>
      <SumEntry
        label={t('register_opening_placeholder')}
        value={openingInput}
        onChange={setOpeningInput}
        hint={t('register_open_zero_hint')}
      >
        <Button main onPress={onClose}>
          {t('cancel')}
        </Button>
        <Button
          kind={openingInput ? 'go' : 'secondary'}
          main
          busy={isOpening}
          onPress={() => void handleOpenRegister(visit)}
        >
          {t('register_reopen')}
        </Button>
      </SumEntry>
    </Dialog>
  );
}
