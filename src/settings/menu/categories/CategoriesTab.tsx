import { ArrowDown, ArrowUp, LayoutList } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { IconButton } from '../../../ui/IconButton.tsx';
import { EntryRow } from '../EntryRow.tsx';
import { ListAndEditor } from '../ListAndEditor.tsx';
import type { OwnerCategory } from '../ownerMenu.ts';
import { useShownEntry } from '../useShownEntry.ts';
import { CategoryEditPanel } from './CategoryEditPanel.tsx';
import { inOrder, useCategoryOrder } from './categoryOrder.ts';

interface Props {
  categories: OwnerCategory[];
  /** With the editor of a new one open. */
  startsNew: boolean;
  onChanged: () => Promise<void>;
}

const MOVES = [
  { step: -1, icon: ArrowUp, labelKey: 'cat_move_up' },
  { step: 1, icon: ArrowDown, labelKey: 'cat_move_down' },
] as const;

export function CategoriesTab({ categories, startsNew, onChanged }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { reordering, asked, move } = useCategoryOrder();
  const shown = inOrder(categories, asked);
  /** Stays marked, so that the eye finds it again. */
  const [movedId, setMovedId] = useState<string>();
  const { entry, editorKey, turn, select, startNew, onStored, onDeleted } = useShownEntry(categories, startsNew);
  return (
    <ListAndEditor
      newLabel={t('cat_new')}
      onNew={startNew}
      entries={shown}
      keyOf={({ id }) => id}
      renderRow={({ id, name, products }) => (
        <EntryRow
          title={name}
          detail={`${products.length} ${t('cat_products_count', { count: products.length })}`}
          selected={id === editorKey}
          marked={id === movedId}
          onPress={() => select(id)}
          right={MOVES.map(({ step, icon, labelKey }) => (
            <IconButton
              key={step}
              icon={icon}
              label={`${t(labelKey)}: ${name}`}
              disabled={reordering || shown.at(step === 1 ? -1 : 0)?.id === id}
              onPress={() => {
                setMovedId(id);
                void move(categories, id, step, onChanged);
              }}
            />
          ))}
        />
      )}
      chosen={editorKey}
      icon={LayoutList}
      emptyText={t('cat_none')}
      hint={t('cat_select_hint')}
      editor={
        editorKey && (
          <CategoryEditPanel key={`${editorKey} ${turn}`} category={entry} {...{ onChanged, onStored, onDeleted }} />
        )
      }
    />
  );
}
