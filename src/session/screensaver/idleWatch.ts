import { after, type Stop } from '../../platform/clock.ts';
import { DEFAULT_CONFIG, getScreensaverConfig } from './screensaverConfig.ts';

export interface IdleWatch {
  /** Somebody is there: the screen wakes, and the whole time starts again. */
  poke: () => void;
  end: Stop;
}

/** Says when nobody has touched the screen for the time that this device is set to. */
export function watchIdle(rest: (resting: boolean) => void): IdleWatch {
  let config = DEFAULT_CONFIG;
  let ended = false;
  let stopTimer: Stop = () => {};
  const arm = () => {
    stopTimer();
    if (config.enabled) stopTimer = after(config.delaySec * 1000, () => rest(true));
  };
  void getScreensaverConfig().then((stored) => {
    if (ended) return;
    config = stored;
    arm();
  });
  return {
    poke: () => {
      rest(false);
      arm();
    },
    end: () => {
      ended = true;
      stopTimer();
      rest(false);
    },
  };
}
