/** "1" when a telephone adapter reports calls. */
export const SIPMON_ENABLED_KEY = 'pos_sipmon_enabled';

/** Listens for the adapter's calls, where that is switched on. There is no such monitor yet. */
export const startSipMonitorFromStorage = async (): Promise<void> => {};
