import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Field } from '../../../ui/fields/Field.tsx';
import { Switch } from '../../../ui/fields/Switch.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { Hint } from '../../../ui/Hint.tsx';
import { EntryEditor } from '../EntryEditor.tsx';
import type { EntryHost } from '../entryWork.ts';
import type { OwnerCategory } from '../ownerMenu.ts';
import { createCategoryEditor } from './categoryEditor.ts';

interface Props extends EntryHost {
  /** Null for a new one. */
  category: OwnerCategory | null;
}

export function CategoryEditPanel({ category, ...host }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [editor] = useState(() => createCategoryEditor(category));
  const { name, isDrink } = useStore(editor.draft);
  return (
    <EntryEditor
      title={category ? category.name : t('cat_new')}
      work={editor.work}
      onSave={() => void editor.handleSave(category, host)}
      remove={category ? { label: t('cat_delete'), onPress: () => editor.handleDelete(category, host) } : undefined}
    >
      <Field label={t('cat_name')}>
        <TextInput value={name} placeholder={t('cat_name')} onChange={(typed) => editor.type({ name: typed })} />
      </Field>
      <Switch label={t('cat_is_drink')} checked={isDrink} onChange={(checked) => editor.type({ isDrink: checked })} />
      {category && category.products.length > 0 && (
        <Hint text={`${category.products.length} ${t('cat_products_count', { count: category.products.length })}`} />
      )}
    </EntryEditor>
  );
}
