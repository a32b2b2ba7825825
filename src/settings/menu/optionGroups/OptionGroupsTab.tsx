/*
 * Lists the option groups with a search by name, next to the editor of the chosen one.
 * `useShownEntry` keeps which entry is open, and its callbacks go to the panel together with
 * `onChanged`. The search narrows only the list; the editor stays open when its group is filtered
 * out.
 */
import { ListChecks } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { EntryRow } from '../EntryRow.tsx';
import { ListAndEditor } from '../ListAndEditor.tsx';
import type { OwnerOptionGroup } from '../ownerMenu.ts';
import { useShownEntry } from '../useShownEntry.ts';
import { OptionGroupEditPanel } from './OptionGroupEditPanel.tsx';

interface Props {
  optionGroups: OwnerOptionGroup[];
  onChanged: () => Promise<void>;
}

export function OptionGroupsTab({ optionGroups, onChanged }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [searchText, setSearchText] = useState('');
  // With nothing or only blanks typed this is an empty string, which each name includes, so the
  // whole list shows.
  const wanted = searchText.trim().toLowerCase();
  const { entry, editorKey, turn, select, startNew, onStored, onDeleted } = useShownEntry(optionGroups);
  // The panel's key joins `editorKey` and `turn`, so a change in either mounts a fresh editor with
  // an empty or newly read draft, while a mere reload of the groups keeps it.
  return (
    <ListAndEditor
      search={{ label: t('og_search'), text: searchText, onChange: setSearchText }}
      newLabel={t('og_new')}
      onNew={startNew}
      entries={optionGroups.filter(({ name }) => name.toLowerCase().includes(wanted))}
      keyOf={({ id }) => id}
      renderRow={({ id, name, options, selectionType, isRequired }) => (
        <EntryRow
          title={name}
          detail={`${options.length} ${t('menu_manager_options_count', { count: options.length })}`}
          badges={
            <>
              <Badge text={t(selectionType === 'SINGLE_SELECT' ? 'og_single_select' : 'og_multi_select')} />
              {isRequired && <Badge tone="warning" text={t('og_required')} />}
            </>
          }
          selected={id === editorKey}
          onPress={() => select(id)}
        />
      )}
      chosen={editorKey}
      icon={ListChecks}
      emptyText={t('og_none')}
      hint={t('og_select_hint')}
      editor={
        editorKey && (
          <OptionGroupEditPanel key={`${editorKey} ${turn}`} group={entry} {...{ onChanged, onStored, onDeleted }} />
        )
      }
    />
  );
}
