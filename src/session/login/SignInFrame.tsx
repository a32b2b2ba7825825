import clsx from 'clsx';
import type { ReactNode } from 'react';
import style from './SignInFrame.module.css';

interface Props {
  subtitle: string;
  /** "form" has room for fields, "keypad" for thumbs; else it takes the room there is. */
  size?: 'form' | 'keypad';
  children: ReactNode;
}

/** The wordmark with one of the ways in below it. */
export function SignInFrame({ subtitle, size, children }: Props) {
  return (
    <main className={style.place}>
      <div className={clsx(style.frame, size && style[size])}>
        <h1 className={style.wordmark}>
          Vel<b>nora</b>
        </h1>
        <p className={style.subtitle}>{subtitle}</p>
        {children}
      </div>
    </main>
  );
}
