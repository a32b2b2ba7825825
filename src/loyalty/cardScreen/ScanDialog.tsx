import { Nfc } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { DeviceState } from '../../ui/DeviceState.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { PadEntry } from '../../ui/fields/PadEntry.tsx';
import { PadField } from '../../ui/fields/PadField.tsx';
import { isUsable } from '../cardReader/cardReader.ts';
import type { CardScan } from './cardScan.ts';
import style from './ScanDialog.module.css';

interface Props {
  scan: CardScan;
  title: string;
}

/** Waits for a card at the reader, or for its number. */
export function ScanDialog({ scan, title }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { reader, reads } = useStore(scan.store);
  const [typed, setTyped] = useState('');
  const hasReader = isUsable(reader);
  const confirm = () => scan.type(typed);
  return (
    <Dialog title={title} size="frame" onClose={scan.cancel}>
      <div className={style.reader} role="status">
        <DeviceState
          icon={Nfc}
          state={reads ? 'works' : 'rests'}
          words={t(hasReader ? (reads ? 'cc_scan_hint' : 'cc_nfc_timeout') : 'cc_nfc_unavailable')}
        />
      </div>
      <PadEntry
        keys="hex"
        field={
          <Field label={t('cc_manual_uid')}>
            <PadField
              kind="hex"
              value={typed}
              onChange={setTyped}
              placeholder={t('example', { value: '04A1B2C3D4E5F6' })}
              autoFocus={!hasReader}
              onEnter={confirm}
            />
          </Field>
        }
      >
        <Button main onPress={scan.cancel}>
          {t('cancel')}
        </Button>
        <Button main kind={typed ? 'primary' : 'secondary'} onPress={confirm}>
          {t('confirm')}
        </Button>
      </PadEntry>
    </Dialog>
  );
}
