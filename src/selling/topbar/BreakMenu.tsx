import { ChevronRight } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { List, Row } from '../../ui/lists/List.tsx';

interface Props {
  onBreak: () => void;
  onLock: () => void;
  onClose: () => void;
}

/** The two ways to leave the register for a while. */
export function BreakMenu({ onBreak, onLock, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const ways = [
    { titleKey: 'pause_short', onPress: onBreak },
    { titleKey: 'pause_lock', onPress: onLock },
  ];
  return (
    <Dialog title={t('pause_menu_title')} onClose={onClose} closesBeside>
      <List
        items={ways}
        empty={null}
        renderRow={({ titleKey, onPress }) => (
          <Row
            key={titleKey}
            title={t(titleKey)}
            detail={t(`${titleKey}_hint`)}
            end={<ChevronRight />}
            onPress={onPress}
          />
        )}
      />
    </Dialog>
  );
}
