import { random } from '../platform/clock.ts';

/** Six letters and digits, so that two references of one millisecond differ. */
export const randomCode = (): string =>
  Array.from({ length: 6 }, () => Math.floor(random() * 36).toString(36)).join('');
