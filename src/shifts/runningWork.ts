import { create } from 'zustand';

/** What is carried out once at a time, whichever screen began it, and goes on when that screen is left. */
export const useRunningWork = create(() => ({
  /** From the tap on Z until its last question is answered. */
  closing: false,
  /** The register is being opened. */
  opening: false,
  skimming: false,
  endingShift: false,
}));

type Work = keyof ReturnType<typeof useRunningWork.getState>;

/** Does nothing while the same work runs. */
export async function once(work: Work, run: () => Promise<unknown>): Promise<void> {
  if (useRunningWork.getState()[work]) return;
  useRunningWork.setState({ [work]: true });
  try {
    await run();
  } finally {
    useRunningWork.setState({ [work]: false });
  }
}
