import { CircleAlert } from 'lucide-react';
import style from './ErrorText.module.css';
import { withoutSign } from './warningSign.ts';

/** What went wrong, beside the thing that it concerns. */
export function ErrorText({ text }: { text: string }) {
  return (
    <p className={style.error} role="alert">
      <CircleAlert />
      {withoutSign(text)}
    </p>
  );
}
