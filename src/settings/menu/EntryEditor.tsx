import { type ReactNode, useEffect } from 'react';
import { type StoreApi, useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import style from './EntryEditor.module.css';
import type { EntryState } from './entryWork.ts';
import { useMenuData } from './menuData.ts';

interface Props {
  title: string;
  work: StoreApi<EntryState>;
  onSave: () => void;
  /** Absent for what is not there yet. */
  remove?: { label: string; onPress: () => void } | undefined;
  children: ReactNode;
}

/** The frame of each editor: its title and buttons stay in sight while the rest scrolls. */
export function EntryEditor({ title, work, onSave, remove, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { saving, busy } = useStore(work);
  // Whoever goes on to something else goes on with what is there.
  useEffect(
    () => () => {
      if (work.getState().isUnclear) void useMenuData.getState().loadMenuData(false);
    },
    [work],
  );
  return (
    <section className={style.editor} aria-label={title}>
      <div className={style.body} inert={saving}>
        <h2>{title}</h2>
        {children}
      </div>
      <footer>
        {remove && (
          <Button kind="refuse" main disabled={saving || busy} onPress={remove.onPress}>
            {remove.label}
          </Button>
        )}
        <Button kind="primary" main busy={saving} disabled={busy} onPress={onSave}>
          {t('save')}
        </Button>
      </footer>
    </section>
  );
}

interface SectionProps {
  title: string;
  /** Above the right column of what is in it. */
  right?: string;
  children: ReactNode;
}

/** A part of an editor under its own heading. */
export const Section = ({ title, right, children }: SectionProps) => (
  <section className={style.section} aria-label={title}>
    <h3>
      {title}
      {right && <span>{right}</span>}
    </h3>
    {children}
  </section>
);
