/** Sets the number on the register's icon; a device without one does nothing. */
export function setBadgeCount(count: number): void {
  if (typeof navigator !== 'undefined') navigator.setAppBadge?.(count).catch(() => {});
}
