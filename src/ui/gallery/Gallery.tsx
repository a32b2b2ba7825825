/*
 * Lays out the whole gallery twice, dark and light, so that a block can be compared in both themes
 * at a glance. Both sides draw the same blocks but keep separate state, and share one set of
 * notices. Dialogs come in frames, each a page of its own that gets its name and theme through the
 * address.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { Notices } from '../dialogs/Notices.tsx';
import { paintTheme, type ThemeMode } from '../theme.ts';
import { ActingBlocks } from './ActingBlocks.tsx';
import { dialogNames } from './DialogSample.tsx';
import style from './Gallery.module.css';
import { ShowingBlocks } from './ShowingBlocks.tsx';
import { TypingBlocks } from './TypingBlocks.tsx';

interface SideProps {
  mode: ThemeMode;
  dialogs: boolean;
  /** Samples of blocks that are not in this room. */
  more: ReactNode;
}

/** Every block with its states, in both themes side by side. */
export function Gallery(props: Omit<SideProps, 'mode'>) {
  return (
    <main className={style.gallery}>
      <Side mode="dark" {...props} />
      <Side mode="light" {...props} />
      <Notices />
    </main>
  );
}

function Side({ mode, dialogs, more }: SideProps) {
  const ref = useRef<HTMLDivElement>(null);
  // Paints the theme on this side's own element, as the page can't have two. A layout effect does
  // so before the browser shows the side, which avoids a flash of wrong colours.
  useLayoutEffect(() => {
    if (ref.current) paintTheme(ref.current, mode);
  }, [mode]);
  return (
    <div ref={ref} className={style.side}>
      <h1 className={style.head}>{mode === 'dark' ? 'Dunkel' : 'Hell'}</h1>
      <ActingBlocks />
      <TypingBlocks />
      <ShowingBlocks />
      {more}
      {(dialogs ? dialogNames : []).map((name) => (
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
