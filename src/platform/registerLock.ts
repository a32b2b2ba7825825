import { host } from './host.ts';
import { surely } from './surely.ts';

let last = false;

/** The host keeps the lock for whichever page comes next, and for as long as the device runs. */
export const registerLock = {
  isOn: (): Promise<boolean> => surely(async () => host().isLocked()),
  /** Tells the host until it has heard, unless something newer is to be told. */
  set: (isOn: boolean): void => {
    last = isOn;
    void surely(async () => {
      if (last === isOn) await host().setLocked(isOn);
    });
  },
};
