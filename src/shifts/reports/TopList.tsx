import { type ReactNode, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';

const BEST = 5;

interface Props<Item> {
  all: Item[];
  /** Key of the text of the button that shows them all. */
  showAll: string;
  children: (shown: Item[]) => ReactNode;
}

/** The best five, and the others at a tap. */
export function TopList<Item>({ all, showAll, children }: Props<Item>) {
  const t = useLanguageStore((state) => state.t);
  const [showsAll, setShowsAll] = useState(false);
  return (
    <>
      {children(showsAll ? all : all.slice(0, BEST))}
      {all.length > BEST && (
        <Button kind="quiet" onPress={() => setShowsAll(!showsAll)}>
          {t(showsAll ? 'reports_show_less' : showAll)}
        </Button>
      )}
    </>
  );
}
