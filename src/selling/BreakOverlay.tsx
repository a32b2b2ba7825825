import { Coffee } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { showToast } from '../platform/notices.ts';
import { useShiftStore } from '../shifts/shiftStore.ts';
import { Button } from '../ui/Button.tsx';
import style from './BreakOverlay.module.css';

/** Keeps everybody from selling during a break; the top bar stays free. */
export function BreakOverlay() {
  const t = useLanguageStore((state) => state.t);
  const [ending, setEnding] = useState(false);
  const card = useRef<HTMLElement>(null);
  // Else a key would press once more what began the break.
  useEffect(() => card.current?.focus(), []);
  const handleEndBreakFromOverlay = async () => {
    setEnding(true);
    if (!(await useShiftStore.getState().endBreak())) showToast(t('pause_end_failed'));
    setEnding(false);
  };
  return (
    <div className={style.overlay}>
      <section ref={card} tabIndex={-1} className={style.card} aria-label={t('break_overlay_title')}>
        <Coffee />
        <h2>{t('break_overlay_title')}</h2>
        <p>{t('break_overlay_hint')}</p>
        <Button kind="primary" main wide busy={ending} onPress={handleEndBreakFromOverlay}>
          {t('pause_end')}
        </Button>
      </section>
    </div>
  );
}
