export const TIM_DEFAULT_PORT = 7784;

/** Whether this device can drive a Worldline terminal. None can yet. */
export const isTimAvailable = (): boolean => false;

const missing = async (): Promise<never> => {
  throw new Error('WorldlineTimModule native bridge not available');
};

export const timConnect = (_ip: string, _port?: number, _options?: { tipAllowed?: boolean }): Promise<unknown> =>
  missing();

/** The terminal's day close. */
export const timBalance = (): Promise<unknown> => missing();
