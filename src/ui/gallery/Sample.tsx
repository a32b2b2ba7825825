import type { ReactNode } from 'react';
import style from './Gallery.module.css';

/** One block of the gallery under its name. */
export function Sample({ name, children }: { name: string; children: ReactNode }) {
  return (
    <section className={style.sample} aria-label={name}>
      <h2>{name}</h2>
      {children}
    </section>
  );
}
