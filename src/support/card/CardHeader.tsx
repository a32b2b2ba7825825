/*
 * Draws the title and the close key shared by the full card and the card for failures.
 */
import { Minimize2, X } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { IconButton } from '../../ui/IconButton.tsx';

interface Props {
  /**
   * Undefined is allowed explicitly because CallInner passes it when no call is live; the key is
   * then left out.
   */
  onClose: () => void;
  /** Only while there is a call. */
  onMinimise?: (() => void) | undefined;
}

export function CardHeader({ onClose, onMinimise }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <header>
      <h2>{t('tuvo_call_title')}</h2>
      {onMinimise && <IconButton icon={Minimize2} label={t('tuvo_call_minimize')} quiet onPress={onMinimise} />}
      <IconButton icon={X} label={t('tuvo_call_close')} quiet onPress={onClose} />
    </header>
  );
}
