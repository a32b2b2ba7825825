/*
 * Shows a clock and logo in a dialog while `visible` is true, and passes a click or the dialog's
 * closing on to `onWake`. It never hides itself: the parent has to change `visible`. One effect
 * owns both timers, the clock's and the drift's, so they run just while it shows.
 */
import { useEffect, useState } from 'react';
import logo from '../../assets/pos-logo.svg';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintTime } from '../../i18n/printLocale.ts';
import { every, now, random } from '../../platform/clock.ts';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import style from './LockScreensaver.module.css';

const CLOCK_MS = 1000;
const DRIFT_MS = 30_000;
/** Of the window, from one end to the other. */
const DRIFT_RANGE = 0.25;

interface Props {
  visible: boolean;
  onWake: () => void;
}

const readClock = () => formatPrintTime(new Date(now()), 'de-CH');
/**
 * Subtracting 0.5 centres the shift: for a random number from 0 to 1, a size of 1000 gives -125 to
 * 125 pixels.
 */
const drift = (size: number) => Math.round((random() - 0.5) * size * DRIFT_RANGE);

/** Darkens a locked register, and moves what it shows so that no picture burns in. */
export function LockScreensaver({ visible, onWake }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [time, setTime] = useState(readClock);
  const [place, setPlace] = useState({ x: 0, y: 0 });
  useEffect(() => {
    if (!visible) return;
    // The held time dates from mounting or the last showing, and would stay wrong until the first
    // tick.
    setTime(readClock());
    const stops = [
      every(CLOCK_MS, () => setTime(readClock())),
      every(DRIFT_MS, () => setPlace({ x: drift(innerWidth), y: drift(innerHeight) })),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [visible]);
  // This return has to stay below the hooks, because React needs them called in the same order on
  // each render.
  if (!visible) return null;
  return (
    <Modal label={t('screensaver_wake')} className={style.saver} onClose={onWake}>
      <button type="button" className={style.area} aria-label={t('screensaver_wake')} onClick={onWake}>
        <span className={style.block} style={{ translate: `${place.x}px ${place.y}px` }}>
          <img src={logo} alt="" />
          <span className={style.wordmark}>Velnora POS</span>
          <time className={style.clock}>{time}</time>
          <span className={style.hint}>{t('screensaver_locked_hint')}</span>
        </span>
      </button>
    </Modal>
  );
}
