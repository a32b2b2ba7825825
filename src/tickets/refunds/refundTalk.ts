import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { TextParameters } from '../../i18n/texts.ts';
import { type AlertButton, askAboutMoney, showAlert } from '../../platform/notices.ts';

/** What a refund says and asks on its way. */

export const text = (key: string, parameters?: TextParameters): string =>
  useLanguageStore.getState().t(key, parameters);

/** Says why it does not go on. */
export const refuse = (key: string, parameters?: TextParameters): void => tellError(text(key, parameters));

export const tellError = (message: string): void => showAlert(text('error'), message);

interface Choice<Key extends string> {
  key: Key;
  /** Key of its text; its own when not given. */
  label?: string;
  cancel?: true;
}

const answered = <Key extends string>(
  choices: readonly Choice<Key>[],
  ask: (buttons: AlertButton[]) => void,
): Promise<Key> =>
  new Promise((resolve) =>
    ask(
      choices.map(({ key, label, cancel }) => ({
        label: text(label ?? key),
        ...(cancel && { kind: 'cancel' }),
        onPress: () => resolve(key),
      })),
    ),
  );

/** Waits for one of the answers; nothing else closes the question. */
export const askChoice = <Key extends string>(title: string, message: string, choices: readonly Choice<Key>[]) =>
  answered(choices, (buttons) => showAlert(title, message, buttons, false));

/** The same where money may have moved: no answer looks better than another. */
export const askWhetherMoved = (title: string, message: string, evidence?: string): Promise<'yes' | 'no'> =>
  answered([{ key: 'no', cancel: true }, { key: 'yes' }], (buttons) =>
    askAboutMoney(title, message, buttons, evidence),
  );
