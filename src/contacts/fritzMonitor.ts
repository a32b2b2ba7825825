/** "1" when the shop's router reports calls. */
export const FRITZ_ENABLED_KEY = 'pos_fritz_enabled';

/** Follows the router's calls, where that is switched on. There is no such monitor yet. */
export const startFritzMonitorFromStorage = async (): Promise<void> => {};
