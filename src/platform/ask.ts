import { type AlertButton, showAlert } from './notices.ts';

type AskedButton<Answer> = Omit<AlertButton, 'onPress'> & { answers: Answer };

/** Shows an alert and answers with what the pressed button stands for. Without a cancel button it cannot be dismissed. */
export const ask = <Answer>(
  title: string,
  text: string,
  buttons: AskedButton<Answer>[],
  dismissable = buttons.some(({ kind }) => kind === 'cancel'),
): Promise<Answer> =>
  new Promise((resolve) => {
    const shown = buttons.map(({ answers, ...button }) => ({ ...button, onPress: () => resolve(answers) }));
    showAlert(title, text, shown, dismissable);
  });
