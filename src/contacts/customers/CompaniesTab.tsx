import { Building2, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import type { BusinessCustomer } from '../../cart/businessCustomer.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { WhenLoaded } from '../WhenLoaded.tsx';
import { CompanyDialog } from './CompanyDialog.tsx';
import { CompanyFormDialog } from './CompanyFormDialog.tsx';
import { CustomerCard, CustomerGrid } from './CustomerGrid.tsx';
import { type CompaniesVisit, sellToCompany } from './companiesVisit.ts';

interface Props {
  visit: CompaniesVisit;
  tabs: ReactNode;
  toSelling: () => void;
}

/** Companies that are served on account, or with a discount. */
export function CompaniesTab({ visit, tabs, toSelling }: Props) {
  const t = useLanguageStore((state) => state.t);
  const companies = useStore(visit.list);
  const { search, shown, form } = useStore(visit.store);
  const isEmpty = companies.items?.length === 0;
  return (
    <>
      <ScreenHead
        search={
          <TextInput
            value={search}
            onChange={visit.search}
            placeholder={t('search_company')}
            label={t('search_company')}
            keyboard="search"
            icon={Search}
          />
        }
        broadSearch
        tools={
          <Button kind={isEmpty ? 'primary' : 'secondary'} onPress={() => visit.edit()}>
            + {t('bc_new')}
          </Button>
        }
      >
        {tabs}
      </ScreenHead>
      <WhenLoaded loaded={companies} icon={Building2} onRetry={() => void visit.loadAgain()}>
        {(items) =>
          items.length ? (
            <CustomerGrid
              groups={[{ items }]}
              idOf={({ id }) => id}
              render={(company) => <CompanyCard company={company} onPress={() => visit.show(company)} />}
            />
          ) : (
            <EmptyState icon={Building2} title={t('bc_empty')} />
          )
        }
      </WhenLoaded>
      {shown && (
        <CompanyDialog
          company={shown}
          onUse={() => sellToCompany(shown, toSelling)}
          onEdit={() => visit.edit(shown)}
          onDelete={() => visit.askToDelete(shown)}
          onClose={() => visit.show(null)}
        />
      )}
      {form && <CompanyFormDialog form={form} onSave={() => void visit.saveBc()} onCancel={visit.cancelForm} />}
    </>
  );
}

function CompanyCard({ company, onPress }: { company: BusinessCustomer; onPress: () => void }) {
  const { companyName, contactName, vatId, city, customerDiscountPct } = company;
  const hasDiscount = (customerDiscountPct ?? 0) > 0;
  const lines = [
    ...(contactName || hasDiscount
      ? [
          {
            text: contactName,
            end: hasDiscount && <Badge tone="success" text={`-${customerDiscountPct}%`} />,
            standsOut: true,
          },
        ]
      : []),
    ...(city || vatId ? [{ text: city, end: vatId && <small>UID: {vatId}</small> }] : []),
  ];
  return <CustomerCard name={companyName} lines={lines} onPress={onPress} />;
}
