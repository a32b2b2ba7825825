import { Plus, X } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { IconButton } from '../../../ui/IconButton.tsx';
import { List, Row } from '../../../ui/lists/List.tsx';
import { Section } from '../EntryEditor.tsx';
import type { EntryHost } from '../entryWork.ts';
import type { OwnerOptionGroup, OwnerProduct } from '../ownerMenu.ts';
import style from './ProductGroups.module.css';
import type { createProductEditor } from './productEditor.ts';

interface Props {
  product: OwnerProduct;
  optionGroups: OwnerOptionGroup[];
  editor: ReturnType<typeof createProductEditor>;
  host: EntryHost;
}

/** The picker opens below the last thing in sight. */
const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' });

/** Which choices the guest has with this product. */
export function ProductGroups({ product, optionGroups, editor, host }: Props) {
  const t = useLanguageStore((state) => state.t);
  const busy = useStore(editor.work, (work) => work.busy);
  const { pickerOpen } = useStore(editor.store);
  const isAssigned = ({ id }: OwnerOptionGroup) => product.groupIds.includes(id);
  return (
    <Section title={t('menu_manager_section_option_groups')}>
      <div className={style.groups}>
        {optionGroups.filter(isAssigned).map(({ id, name }) => (
          <span key={id} className={style.group}>
            <span>{name}</span>
            <IconButton
              icon={X}
              label={`${t('menu_manager_remove_group')}: ${name}`}
              quiet
              disabled={busy}
              onPress={() => void editor.handleUnassignGroup(product, id, host)}
            />
          </span>
        ))}
        <IconButton
          icon={Plus}
          label={t('menu_manager_add_group')}
          disabled={busy}
          onPress={() => editor.openPicker(!pickerOpen)}
        />
      </div>
      {pickerOpen && (
        <div ref={bringIntoView}>
          <List
            items={optionGroups.filter((group) => !isAssigned(group))}
            empty={<p className={style.none}>{t('menu_manager_no_more_groups')}</p>}
            renderRow={({ id, name, options }) => (
              <Row
                key={id}
                title={name}
                detail={`${options.length} ${t('menu_manager_options_count', { count: options.length })}`}
                {...(!busy && { onPress: () => void editor.handleAssignGroup(product, id, host) })}
              />
            )}
          />
        </div>
      )}
    </Section>
  );
}
