import type { Slice } from '../slice.ts';

/** How this register reaches its card terminals and its cash recycler, while somebody works on it. */
export interface TerminalCopy {
  /** Something was edited since the last save that went well. */
  terminalsDirty: boolean;
  /** Answers whether all is saved; a failure is told. Silent: the caller tells of the success. */
  saveLocalTerminals: (silent?: boolean) => Promise<boolean>;
}

export const terminalCopy: Slice<TerminalCopy> = () => ({
  terminalsDirty: false,
  saveLocalTerminals: async () => true,
});
