/** "1" when a modem at the register reports calls. */
export const USBMODEM_ENABLED_KEY = 'pos_usbmodem_enabled';

/** Follows the modem's calls, where that is switched on. There is no such monitor yet. */
export const startUsbModemMonitorFromStorage = async (): Promise<void> => {};
