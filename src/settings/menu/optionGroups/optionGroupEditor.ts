import { createStore } from 'zustand';
import { tellError } from '../../tellError.ts';
import { createEntryWork, type EntryHost } from '../entryWork.ts';
import { fetchOptionGroups } from '../menuData.ts';
import type { OwnerOptionGroup } from '../ownerMenu.ts';
import { centsToStr, parsePriceCents } from '../priceText.ts';

export interface OptionRow {
  /** Tells the rows apart, and is never sent. */
  key: string;
  name: string;
  /** The surcharge as it is typed. */
  priceStr: string;
}

/** A group of options as it is typed. */
export interface OptionGroupDraft {
  name: string;
  selectionType: string;
  isRequired: boolean;
  includedChoices: string;
  allowExtra: boolean;
  options: OptionRow[];
}

/** What the service is sent calls some things by other names than what it answers, and takes prices in francs. */
interface OptionGroupBody {
  name: string;
  type: string;
  isRequired: boolean;
  includedChoices: number;
  allowExtra: boolean;
  options: { name: string; price: number }[];
}

/** What the service is sent for a group that stays as it is. */
const optionGroupBodyOf = (group: OwnerOptionGroup): OptionGroupBody => ({
  name: group.name,
  type: group.selectionType ?? 'MULTI_SELECT',
  isRequired: group.isRequired,
  includedChoices: group.includedChoices,
  allowExtra: group.allowExtra,
  options: group.options.map(({ name, priceCents }) => ({ name, price: priceCents / 100 })),
});

const draftOf = (group: OwnerOptionGroup | null): OptionGroupDraft => ({
  name: group?.name ?? '',
  selectionType: group?.selectionType ?? 'MULTI_SELECT',
  isRequired: group?.isRequired ?? false,
  includedChoices: String(group?.includedChoices ?? 0),
  allowExtra: group?.allowExtra ?? true,
  options: (group?.options ?? []).map(({ id, name, priceCents }) => ({
    key: id,
    name,
    priceStr: centsToStr(priceCents),
  })),
});

/** What the service is sent for the group, or the text about the first thing that is wrong. */
export function readOptionGroupDraft(draft: OptionGroupDraft): { errorKey: string } | { body: OptionGroupBody } {
  const { selectionType: type, isRequired, allowExtra } = draft;
  const name = draft.name.trim();
  if (!name) return { errorKey: 'og_name_required' };
  if (!draft.options.length) return { errorKey: 'og_options_required' };
  const options: OptionGroupBody['options'] = [];
  for (const option of draft.options) {
    const optionName = option.name.trim();
    if (!optionName) return { errorKey: 'og_option_name_required' };
    const cents = option.priceStr.trim() ? parsePriceCents(option.priceStr) : 0;
    if (cents === null) return { errorKey: 'menu_manager_price_invalid' };
    options.push({ name: optionName, price: cents / 100 });
  }
  const includedChoices = Number.parseInt(draft.includedChoices, 10) || 0;
  return { body: { name, type, isRequired, includedChoices, allowExtra, options } };
}

let lastAdded = 0;

/** The editor of one option group, or of a new one. It keeps what was typed while the group is loaded again. */
export function createOptionGroupEditor(opened: OwnerOptionGroup | null) {
  const draft = createStore(() => draftOf(opened));
  const {
    store: work,
    save,
    remove,
  } = createEntryWork('/owner/option-groups', {
    opened,
    readAll: fetchOptionGroups,
    bodyOf: optionGroupBodyOf,
  });
  const changeOptions = (change: (options: OptionRow[]) => OptionRow[]): void =>
    draft.setState(({ options }) => ({ options: change(options) }));

  return {
    draft,
    work,
    type: (typed: Partial<Omit<OptionGroupDraft, 'options'>>): void => draft.setState(typed),
    typeOption: (key: string, typed: Partial<OptionRow>): void =>
      changeOptions((options) => options.map((option) => (option.key === key ? { ...option, ...typed } : option))),
    addOption: (): void =>
      changeOptions((options) => [...options, { key: `added ${++lastAdded}`, name: '', priceStr: '' }]),
    removeOption: (key: string): void => changeOptions((options) => options.filter((option) => option.key !== key)),

    handleSave: async (group: OwnerOptionGroup | null, host: EntryHost): Promise<void> => {
      const read = readOptionGroupDraft(draft.getState());
      return 'errorKey' in read ? tellError(read.errorKey) : save(group?.id ?? null, read.body, host);
    },
    handleDelete: ({ id, name }: OwnerOptionGroup, host: EntryHost): void =>
      remove(id, { titleKey: 'og_delete', textKey: 'og_delete_confirm', name }, host),
  };
}
