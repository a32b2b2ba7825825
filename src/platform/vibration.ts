/** Vibrates in turns of on and off, in milliseconds; a device that cannot does nothing. */
export const vibrate = (pattern: number[]): void => {
  if (typeof navigator !== 'undefined') navigator.vibrate?.(pattern);
};

export const stopVibration = (): void => vibrate([0]);
