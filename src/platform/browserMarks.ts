/** Registers on one device share their cookies. */
const cookieOf = (mark: string, value: 0 | 1): string => `${mark}-${location.port}=${value}`;

/** Marks that last until the browser ends, so longer than the page and the host, and not beyond a power cut. */
export const browserMarks = {
  has: (mark: string): boolean =>
    typeof document !== 'undefined' && document.cookie.split('; ').includes(cookieOf(mark, 1)),
  set: (mark: string, on: boolean): void => {
    if (typeof document === 'undefined') return;
    // biome-ignore lint/suspicious/noDocumentCookie: nothing else lasts as long
    document.cookie = `${cookieOf(mark, on ? 1 : 0)}; path=/; SameSite=Strict`;
  },
};
