/** Whether the screen should rest, and what tells it that somebody is there. There is no screensaver yet. */
export const useScreensaver = (_active: boolean, _suspended = false): { saverVisible: boolean; poke: () => void } => ({
  saverVisible: false,
  poke: () => {},
});

export const LockScreensaver = (_props: { visible: boolean; onWake: () => void }) => null;
