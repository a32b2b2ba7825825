import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Tabs } from '../../ui/Tabs.tsx';
import { CompaniesTab } from './CompaniesTab.tsx';
import style from './CustomersScreen.module.css';
import { createCompaniesVisit } from './companiesVisit.ts';
import { PeopleTab } from './PeopleTab.tsx';
import { createPeopleVisit } from './peopleVisit.ts';

interface Props {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/** Whom the shop knows: companies, and private customers. Whoever takes the register over begins anew. */
export function CustomersScreen(props: Props) {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} {...props} />;
}

function Visit({ onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [tab, setTab] = useState<'business' | 'private'>('business');
  const [companies] = useState(createCompaniesVisit);
  const [people] = useState(createPeopleVisit);
  useEffect(() => {
    if (tab === 'business') void companies.loadBusinessCustomers();
    else people.enter();
  }, [tab, companies, people]);
  const toSelling = () => onNavigate?.('POS');
  const tabs = (
    <Tabs
      items={[
        { key: 'business', label: t('business_customers') },
        { key: 'private', label: t('private_customers') },
      ]}
      value={tab}
      onChange={setTab}
    />
  );
  return (
    <div className={style.screen}>
      {tab === 'business' ? (
        <CompaniesTab visit={companies} tabs={tabs} toSelling={toSelling} />
      ) : (
        <PeopleTab visit={people} tabs={tabs} toSelling={toSelling} />
      )}
    </div>
  );
}
