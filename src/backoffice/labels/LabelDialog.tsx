import { Printer, X } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Stepper } from '../../ui/fields/Stepper.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './LabelDialog.module.css';
import { LabelPreview } from './LabelPreview.tsx';
import { type LabelVisit, labelOf } from './labelVisit.ts';

export function LabelDialog({ visit }: { visit: LabelVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { item, count, busy } = useStore(visit.store);
  if (!item) return null;
  return (
    <Dialog
      title={t('label_print')}
      subtitle={[item.name, item.ean].filter(Boolean).join(' · ')}
      actions={<IconButton icon={X} label={t('close')} quiet onPress={visit.close} />}
      onClose={visit.close}
      footer={
        <Button kind="primary" main icon={Printer} busy={busy} onPress={() => void visit.printLabels()}>
          {t('label_print')}
        </Button>
      }
    >
      <figure className={style.paper}>
        <LabelPreview {...labelOf(item)} />
      </figure>
      <div className={style.count}>
        {t('label_qty')}
        <Stepper name={item.name} value={count} onLess={visit.less} onMore={visit.more} onType={visit.type} large />
      </div>
    </Dialog>
  );
}
