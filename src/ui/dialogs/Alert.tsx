/*
 * Draws one alert inside a Modal and hands the answer to `onAnswer`. The buttons first go through
 * `tellApart`, and their order, layout and looks are worked out from the labels and kinds that
 * come back. A dismissal is turned into a button where one fits, so the caller handles it like a
 * press.
 */
import clsx from 'clsx';
import { TriangleAlert } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import type { AlertButton } from '../../platform/notices.ts';
import { Button } from '../Button.tsx';
import { withoutSign } from '../warningSign.ts';
import style from './Alert.module.css';
import { tellApart } from './alertButtons.ts';
import { Modal } from './Modal.tsx';

const SHORT_LABEL = 16;

/** Its parts are text and amount by turns. */
const AMOUNTS = /(CHF -?[\d'.]+)/;
/**
 * Splitting by a pattern with a group keeps the matches at the odd places: "Pay CHF 5.00 now"
 * gives "Pay ", "CHF 5.00" and " now".
 */
const unbroken = (part: string, place: number) =>
  place % 2 ? (
    <span key={place} className={style.amount}>
      {part}
    </span>
  ) : (
    part
  );

interface Props {
  title: string;
  message: string;
  buttons: AlertButton[];
  /**
   * When false, neither Escape nor a tap beside it answers; only the buttons do.
   */
  dismissable: boolean;
  comesByItself?: boolean;
  /** No answer looks better than another. */
  aboutMoney?: boolean | undefined;
  evidence?: string | undefined;
  /** To be handed to the guest. */
  cashCents?: number | undefined;
  /** The button that was pressed; dismissing answers the cancel button, or the only one. */
  onAnswer: (button: AlertButton | undefined) => void;
}

/** Asks before something happens. Shown by `showAlert`. */
export function Alert({
  title,
  message,
  buttons: asked,
  dismissable,
  comesByItself,
  aboutMoney,
  evidence,
  cashCents = 0,
  onAnswer,
}: Props) {
  const back = useLanguageStore((state) => state.t('back'));
  const buttons = tellApart(asked, back);
  const cancel = buttons.filter(({ kind }) => kind === 'cancel');
  const others = buttons.filter(({ kind }) => kind !== 'cancel');
  const choosesMoney = aboutMoney && buttons.length > 1;
  // Two labels of 16 characters share a row, while one of 17 stacks them; a choice about money
  // ignores the length. The cancel button comes first in a row, but last in a stack.
  const sideBySide =
    choosesMoney || (buttons.length === 2 && buttons.every(({ label }) => label.length <= SHORT_LABEL));
  // 'later' and 'plain' count here too. One ordinary button beside a cancel is primary, but with a
  // 'later' next to it there are two steps, and neither stands out.
  const steps = others.filter(({ kind }) => kind !== 'destructive' && kind !== 'remove').length;
  const kindOf = ({ kind }: AlertButton) => {
    if (kind === 'destructive') return 'danger';
    if (kind === 'remove') return 'remove';
    if (kind === 'later') return 'quiet';
    return !choosesMoney && kind !== 'cancel' && kind !== 'plain' && steps === 1 ? 'primary' : 'secondary';
  };
  // Without a cancel button, several buttons leave no clear answer, so the caller gets undefined.
  const dismiss = () => onAnswer(cancel[0] ?? (buttons.length === 1 ? buttons[0] : undefined));
  return (
    <Modal
      label={title || message}
      className={clsx(style.alert, aboutMoney && style.aboutMoney)}
      alert
      onClose={dismissable ? dismiss : undefined}
      closesBeside
      comesByItself={comesByItself}
    >
      <div className={style.text}>
        {title && (
          <h2>
            {withoutSign(title) !== title && <TriangleAlert />}
            {withoutSign(title)}
          </h2>
        )}
        {cashCents > 0 && <strong className={style.cash}>{formatChf(cashCents)}</strong>}
        {message && <p>{message.split(AMOUNTS).map(unbroken)}</p>}
        {evidence && <p className={style.evidence}>{evidence}</p>}
      </div>
      <div className={clsx(style.buttons, sideBySide && style.sideBySide)}>
        {(sideBySide ? [...cancel, ...others] : [...others, ...cancel]).map((button, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an alert's buttons never change
          <Button key={index} kind={kindOf(button)} main wide onPress={() => onAnswer(button)}>
            {button.label}
          </Button>
        ))}
      </div>
    </Modal>
  );
}
