import { Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';

interface Props {
  search: string;
  onSearch: (text: string) => void;
  /** The key of the text that says what is searched for. */
  searchKey: string;
  /** Looks at the service, on request only; a customer's code can be scanned, too. */
  onFind?: () => void;
  tools: ReactNode;
  tabs: ReactNode;
}

/** The head of the customers screen: the search, where one changes to others, and what can be done. */
export function CustomersHead({ search, onSearch, searchKey, onFind, tools, tabs }: Props) {
  const t = useLanguageStore((state) => state.t);
  const field = (
    <TextInput
      value={search}
      onChange={onSearch}
      placeholder={t(searchKey)}
      label={t(searchKey)}
      keyboard="search"
      icon={Search}
      {...(onFind && { codes: true, enterKey: 'search', onEnter: onFind })}
    />
  );
  return (
    <ScreenHead title={t('nav_customers')} search={field} broadSearch tools={tools}>
      {tabs}
    </ScreenHead>
  );
}
