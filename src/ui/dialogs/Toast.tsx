import clsx from 'clsx';
import style from './Toast.module.css';

interface Props {
  text: string;
  long: boolean;
  onPress: () => void;
}

/** Tells something that needs no answer, and goes by itself. Shown by `showToast`. */
export function Toast({ text, long, onPress }: Props) {
  return (
    <button type="button" className={clsx(style.toast, long && style.long)} onClick={onPress}>
      {text}
    </button>
  );
}
