/** Opens an address outside the register. */
export const openUrl = (url: string): void => void window.open(url, '_blank', 'noopener');

/** A tab that is opened at the tap and gets its address later: browsers block one that opens seconds after it. */
export function openTab(): { goTo: (url: string) => void } {
  const tab = window.open('', '_blank');
  // What opens there must have no hold of the register.
  if (tab) tab.opener = null;
  return {
    goTo: (url) => {
      if (tab) tab.location.replace(url);
    },
  };
}
