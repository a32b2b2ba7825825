import { type LucideIcon, Plus, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../ui/Button.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import style from './ListAndEditor.module.css';

interface Props<Entry> {
  search?: { label: string; text: string; onChange: (text: string) => void };
  newLabel: string;
  onNew: () => void;
  entries: readonly Entry[];
  keyOf: (entry: Entry) => string;
  renderRow: (entry: Entry) => ReactNode;
  /** Its key: it is in sight also when it has just been added at the end. */
  chosen: string | undefined;
  icon: LucideIcon;
  emptyText: string;
  /** Says what to do while nothing is chosen. */
  hint: string;
  editor: ReactNode;
}

/** At the left all entries of one kind, at the right the one that is being changed. */
export function ListAndEditor<Entry>({
  search,
  newLabel,
  onNew,
  entries,
  keyOf,
  renderRow,
  chosen,
  icon,
  emptyText,
  hint,
  editor,
}: Props<Entry>) {
  return (
    <div className={style.sides}>
      <section className={style.list} data-pad-place>
        <div className={style.finder}>
          {search && (
            <TextInput
              value={search.text}
              onChange={search.onChange}
              icon={Search}
              keyboard="search"
              placeholder={search.label}
              label={search.label}
            />
          )}
          <Button icon={Plus} onPress={onNew}>
            {newLabel}
          </Button>
        </div>
        <div className={style.rows}>
          {entries.length ? (
            <VirtualGrid
              items={entries}
              keyOf={keyOf}
              render={renderRow}
              list={search?.text.trim() ?? ''}
              rowHeight={64}
              sameHeight
              chosen={chosen}
            />
          ) : (
            <EmptyState icon={icon} title={emptyText} />
          )}
        </div>
      </section>
      {editor || <EmptyState icon={icon} title={hint} />}
    </div>
  );
}
