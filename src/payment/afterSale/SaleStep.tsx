import { ChevronLeft } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useShiftStore } from '../../shifts/shiftStore.ts';
import { isDialogOpen } from '../../ui/dialogs/dialogStack.ts';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './SaleStep.module.css';

interface Props {
  title: string;
  /** Leads to what stood here before. */
  onBack?: (() => void) | undefined;
  /** What Escape does: goes on without anything. */
  onSkip: () => void;
  /** The buttons that lead on, where "Kassieren" was. */
  next: ReactNode;
  children: ReactNode;
}

/** One of the steps after a sale. It is no dialog: the shop beside it stays alive. */
export function SaleStep({ title, onBack, onSkip, next, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  const onBreak = useShiftStore((state) => state.activeBreak !== null);
  const skip = useEffectEvent(onSkip);
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented && !isDialogOpen()) skip();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
  return (
    <aside className={style.step} aria-label={title} inert={onBreak}>
      <header>
        {onBack && <IconButton icon={ChevronLeft} label={t('back')} quiet onPress={onBack} />}
        <h2>{title}</h2>
      </header>
      <div className={style.content}>{children}</div>
      <div className={style.next}>{next}</div>
    </aside>
  );
}
