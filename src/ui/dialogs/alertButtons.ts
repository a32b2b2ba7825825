import type { AlertButton } from '../../platform/notices.ts';

/** French and Italian have one word for "cancel" and "void": where another button begins with it, the way out reads `back`. */
export function tellApart(buttons: AlertButton[], back: string): AlertButton[] {
  return buttons.map((button) => {
    const twin = buttons.some((other) => other !== button && other.label.startsWith(button.label));
    return twin && button.kind === 'cancel' ? { ...button, label: back } : button;
  });
}
