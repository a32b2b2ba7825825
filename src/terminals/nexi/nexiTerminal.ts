import type { Translate } from '../../i18n/languageStore.ts';

export interface NexiConfig {
  terminalIp: string;
  terminalPort: number;
  listenPort: number;
  workstationId: string;
}

/** A request that the terminal may have carried out. */
export interface NexiPending {
  requestId: string;
  amountCents: number;
  /** ISO time. */
  at: string;
  kind: string;
}

/** Listens for what the terminal asks of the register; null where no terminal is set up. None can be yet. */
export const startNexiListenerFromStorage = async (): Promise<NexiConfig | null> => null;

export const getNexiPending = async (): Promise<NexiPending | null> => null;

/** Whether the terminal is signed in now. Never fails. */
export const nexiEnsureLoggedIn = async (_config: NexiConfig): Promise<boolean> => false;

/** Tells of a payment that was cut off, once for each; whether it did. */
export const showNexiPendingHint = (
  _pending: NexiPending | null,
  _tell: { t: Translate; alert: (title: string, text: string) => void },
): boolean => false;
