import { useLayoutEffect, useRef } from 'react';
import { paintTheme, type ThemeMode } from '../../app/theme.ts';
import { ActingBlocks } from './ActingBlocks.tsx';
import { dialogNames } from './DialogSample.tsx';
import style from './Gallery.module.css';
import { ShowingBlocks } from './ShowingBlocks.tsx';
import { TypingBlocks } from './TypingBlocks.tsx';

/** Every block with its states, in both themes side by side. */
export function Gallery() {
  return (
    <main className={style.gallery}>
      <Side mode="dark" />
      <Side mode="light" />
    </main>
  );
}

function Side({ mode }: { mode: ThemeMode }) {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (ref.current) paintTheme(ref.current, mode);
  }, [mode]);
  return (
    <div ref={ref} className={style.side}>
      <ActingBlocks />
      <TypingBlocks />
      <ShowingBlocks />
      {dialogNames.map((name) => (
        <section key={name} className={style.sample}>
          <h2>{name}</h2>
          <div className={style.frame}>
            <iframe title={`${name}, ${mode}`} src={`?dialog=${name}&theme=${mode}`} loading="lazy" />
          </div>
        </section>
      ))}
    </div>
  );
}
