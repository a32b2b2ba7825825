import { Coffee, ShoppingCart, Undo2 } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { storage } from '../platform/storage.ts';
import { Button } from '../ui/Button.tsx';
import { Dialog } from '../ui/dialogs/Dialog.tsx';
import style from './FirstRunHint.module.css';
import { useWhatsNewStore } from './whatsNewStore.ts';

const SEEN_KEY = 'pos3_first_run_hint_seen';

const steps = [
  { Icon: ShoppingCart, textKey: 'firstrun_step_sell' },
  { Icon: Coffee, textKey: 'firstrun_step_pause' },
  { Icon: Undo2, textKey: 'firstrun_step_undo' },
];

/** Explains the selling screen to whoever sees it on this device for the first time. */
export function FirstRunHint() {
  const t = useLanguageStore((state) => state.t);
  const newsRead = useWhatsNewStore(({ open }) => open === false);
  const [visible, setVisible] = useState(false);
  useEffect(() => {
    storage.get(SEEN_KEY).then(
      (seen) => setVisible(!seen),
      () => {},
    );
  }, []);
  if (!visible || !newsRead) return null;
  const dismiss = () => {
    setVisible(false);
    storage.set(SEEN_KEY, 'true').catch(() => {});
  };
  return (
    <Dialog
      title={t('firstrun_title')}
      onClose={dismiss}
      footer={
        <Button kind="primary" main onPress={dismiss}>
          {t('firstrun_done')}
        </Button>
      }
    >
      <ul className={style.steps}>
        {steps.map(({ Icon, textKey }) => (
          <li key={textKey}>
            <Icon />
            <span>{t(textKey)}</span>
          </li>
        ))}
      </ul>
    </Dialog>
  );
}
