/*
 * Reminds of open tables before signing out and offers three ways on: hand them over now, leave
 * them for later, or cancel the sign-out. The handover opens as a second modal beside the
 * reminder.
 */
import { Users } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { TableHandoverModal } from '../../tables/handover/TableHandoverModal.tsx';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Notice } from '../../ui/Notice.tsx';
import style from './EndShiftModal.module.css';

interface Props {
  count: number;
  /** They were handed over, or stay. */
  onDone: () => void;
  /**
   * Gives up signing out altogether, unlike onDone, which moves on to the next step.
   */
  onClose: () => void;
}

/** Reminds whoever leaves of the guests who still sit at their tables. */
export function OpenTables({ count, onDone, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Is never set back: closing the handover calls onDone, and the caller then replaces this
  // component.
  const [handsOver, setHandsOver] = useState(false);
  const handOver = () => setHandsOver(true);
  // The handover reports nothing but its closing, so the sign-out goes on whether or not tables
  // were handed over.
  return (
    <>
      <Dialog
        title={t('open_tables_title')}
        size="entry"
        onClose={onClose}
        footer={
          <FormButtons label={t('open_tables_handover_now')} onConfirm={handOver} onCancel={onClose}>
            <Button main onPress={onDone}>
              {t('open_tables_later')}
            </Button>
          </FormButtons>
        }
      >
        <div className={style.middle}>
          <Notice
            icon={Users}
            text={
              <>
                <strong>{t('open_tables_hint', { n: count })}</strong>
                <br />
                {t('open_tables_hint_body')}
              </>
            }
          />
        </div>
      </Dialog>
      <TableHandoverModal visible={handsOver} onClose={onDone} />
    </>
  );
}
