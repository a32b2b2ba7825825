import { type AlertButton, showAlert } from './notices.ts';

type AskedButton<Answer> = Omit<AlertButton, 'onPress'> & { answers: Answer };

/**
 * Shows an alert and answers with what the pressed button stands for. Dismissing it answers the cancel button or the only
 * one; with neither it cannot be dismissed.
 */
export const ask = <Answer>(
  title: string,
  text: string,
  buttons: AskedButton<Answer>[],
  dismissable = buttons.length === 1 || buttons.some(({ kind }) => kind === 'cancel'),
): Promise<Answer> =>
  new Promise((resolve) => {
    const shown = buttons.map(({ answers, ...button }) => ({ ...button, onPress: () => resolve(answers) }));
    showAlert(title, text, shown, dismissable);
  });
