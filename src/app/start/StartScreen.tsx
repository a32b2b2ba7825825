import type { ReactNode } from 'react';
import style from './StartScreen.module.css';

interface Props {
  title?: string;
  text?: string;
  children: ReactNode;
}

/** What shows while there is no register yet: dark in both themes. */
export function StartScreen({ title, text, children }: Props) {
  return (
    <main className={style.screen}>
      {title && <h1>{title}</h1>}
      {text && <p>{text}</p>}
      {children}
    </main>
  );
}
