/*
 * Shows the release notes until somebody has closed them on this device. On mount the stored mark
 * decides whether the shared store opens the dialog; closing it shuts the store's flag and writes
 * the mark. The flag is `null` while undecided, then `true` or `false`, so other code that reads
 * the store can tell waiting from closed.
 */
import { Calculator, ChefHat, Gift, type LucideIcon, Phone } from 'lucide-react';
import { useEffect } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { storage } from '../../platform/storage.ts';
import { useWhatsNewStore } from '../../selling/whatsNewStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { useSupportCallStore } from '../../support/supportCallStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import style from './WhatsNewModal.module.css';

/** It tells of release 3.30, whatever version runs: the notes of the next one get a key and texts of their own. */
const SHOWN_KEY = 'pos_whatsnew_shown_330';

/**
 * Listed in the order shown. A note without `modes` appears in every business mode; the kitchen
 * note appears only in `food`.
 */
const notes: { Icon: LucideIcon; textKey: string; modes?: string[] }[] = [
  { Icon: Phone, textKey: 'wn330_tuvo' },
  { Icon: ChefHat, textKey: 'wn330_kitchen_paid', modes: ['food'] },
  { Icon: Calculator, textKey: 'wn330_day_close' },
  { Icon: Gift, textKey: 'wn330_gift_code' },
];

/** Tells once on each device what the release brought. */
export function WhatsNewModal() {
  const t = useLanguageStore((state) => state.t);
  const { mode } = useBusinessMode();
  const visible = useWhatsNewStore(({ open }) => open);
  useEffect(() => {
    // A failed read counts as already shown, so a storage fault doesn't put the dialog in the way.
    storage.get(SHOWN_KEY).then(
      (shown) => useWhatsNewStore.setState({ open: shown !== '1' }),
      () => useWhatsNewStore.setState({ open: false }),
    );
    // Back to undecided, because the next mount reads the mark again.
    return () => useWhatsNewStore.setState({ open: null });
  }, []);
  if (!visible) return null;
  // Closes first and doesn't wait for the storage. If writing fails, the dialog still goes away,
  // and the notes come back at the next mount.
  const close = () => {
    useWhatsNewStore.setState({ open: false });
    storage.set(SHOWN_KEY, '1').catch(() => {});
  };
  // Closing first stores the mark too, so the notes count as read for whoever goes straight to
  // support.
  const callSupport = () => {
    close();
    useSupportCallStore.getState().openCall();
  };
  return (
    <Dialog
      title={t('wn_title')}
      subtitle={t('wn330_subtitle')}
      onClose={close}
      footer={
        <div className={style.buttons}>
          <Button main onPress={callSupport}>
            {t('wn330_open_tuvo')}
          </Button>
          <Button kind="primary" main onPress={close}>
            {t('wn_ok')}
          </Button>
        </div>
      }
    >
      <ul className={style.notes}>
        {notes
          .filter(({ modes }) => !modes || modes.includes(mode))
          .map(({ Icon, textKey }) => (
            <li key={textKey}>
              <Icon />
              {t(textKey)}
            </li>
          ))}
      </ul>
    </Dialog>
  );
}
