/*
 * Shows the form for one option group, or for a new one, and leaves the work to the editor made by
 * `createOptionGroupEditor`. The editor's draft store holds the typed text; the form renders from
 * it and sends each change back through `type` and `typeOption`. Prices and names are checked only
 * when the editor saves, while the included choices lose everything but digits during typing, so
 * '1a2' becomes '12'. The current `group` is handed over at each save or delete, since it can be
 * newer than the one the draft began with.
 */
import { Plus, X } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { Segments } from '../../../ui/fields/Segments.tsx';
import { Switch } from '../../../ui/fields/Switch.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { IconButton } from '../../../ui/IconButton.tsx';
import { EntryEditor, Section } from '../EntryEditor.tsx';
import type { EntryHost } from '../entryWork.ts';
import type { OwnerOptionGroup } from '../ownerMenu.ts';
import style from './OptionGroupEditPanel.module.css';
import { createOptionGroupEditor } from './optionGroupEditor.ts';

interface Props extends EntryHost {
  /** Null for a new one. */
  group: OwnerOptionGroup | null;
}

/**
 * What is left of the props after `group` is the host with its callbacks, gathered anew at each
 * render, so a press uses those of the render it belongs to.
 */
export function OptionGroupEditPanel({ group, ...host }: Props) {
  const t = useLanguageStore((state) => state.t);
  // The initializer counts only when the panel mounts, so a later load with a new `group` does not
  // wipe out what was typed. To edit another group the panel has to be mounted anew, with another
  // `key`.
  const [editor] = useState(() => createOptionGroupEditor(group));
  const draft = useStore(editor.draft);
  const { type, typeOption } = editor;
  // The option rows go by their own key and not by their position: when the second of three is
  // removed, the third keeps its inputs, and only the number in its label changes. A new group has
  // no delete button, as nothing is stored yet.
  return (
    <EntryEditor
      title={group ? group.name : t('og_new')}
      work={editor.work}
      onSave={() => void editor.handleSave(group, host)}
      remove={group ? { label: t('og_delete'), onPress: () => editor.handleDelete(group, host) } : undefined}
    >
      <section className={style.basics} aria-label={t('menu_manager_section_basics')}>
        <Field label={t('og_name')}>
          <TextInput value={draft.name} placeholder={t('og_name')} onChange={(name) => type({ name })} />
        </Field>
        <Field label={t('og_selection_type')}>
          <Segments
            items={[
              { key: 'SINGLE_SELECT', label: t('og_single_select') },
              { key: 'MULTI_SELECT', label: t('og_multi_select') },
            ]}
            value={draft.selectionType}
            onChange={(selectionType) => type({ selectionType })}
          />
        </Field>
        <Field label={t('og_included_choices')}>
          <TextInput
            value={draft.includedChoices}
            placeholder="0"
            keyboard="numeric"
            maxLength={3}
            typedOver
            onChange={(text) => type({ includedChoices: text.replace(/\D/g, '') })}
          />
        </Field>
        <div className={style.switches}>
          <Switch label={t('og_required')} checked={draft.isRequired} onChange={(isRequired) => type({ isRequired })} />
          <Switch
            label={t('og_allow_extra')}
            checked={draft.allowExtra}
            onChange={(allowExtra) => type({ allowExtra })}
          />
        </div>
      </section>
      <Section title={t('og_options')} right={t('og_option_price')}>
        <div className={style.options}>
          {draft.options.map(({ key, name, priceStr }, index) => (
            <div key={key} className={style.option}>
              <TextInput
                value={name}
                label={`${t('og_option_name')} ${index + 1}`}
                placeholder={`${t('og_option_name')} ${index + 1}`}
                autoFocus={!name}
                onChange={(typed) => typeOption(key, { name: typed })}
              />
              <TextInput
                value={priceStr}
                label={`${t('og_option_price')} ${index + 1}`}
                placeholder="0.00"
                keyboard="decimal"
                typedOver
                onChange={(typed) => typeOption(key, { priceStr: typed })}
              />
              <IconButton
                icon={X}
                label={`${t('og_option_remove')}: ${name || index + 1}`}
                quiet
                onPress={() => editor.removeOption(key)}
              />
            </div>
          ))}
          <Button icon={Plus} onPress={editor.addOption}>
            {t('og_option_add')}
          </Button>
        </div>
      </Section>
    </EntryEditor>
  );
}
