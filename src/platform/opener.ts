/** Opens an address outside the register. */
export const openUrl = (url: string): void => void window.open(url, '_blank', 'noopener');
