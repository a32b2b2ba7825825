/*
 * Draws the tab of business customers from two stores of the visit: one with the loaded companies,
 * the other with the search, the shown company and the open form. Presses go to the visit, which
 * changes these stores, and the tab draws itself again from them. Pressing a card sets the shown
 * company, and its dialog leads on to selling, editing or deleting. The tab keeps no state of its
 * own, so the visit decides what is open.
 */
import { Building2 } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useStore } from 'zustand';
import type { BusinessCustomer } from '../../cart/businessCustomer.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { WhenLoaded } from '../WhenLoaded.tsx';
import { CompanyDialog } from './CompanyDialog.tsx';
import { CompanyFormDialog } from './CompanyFormDialog.tsx';
import { CustomerCard, CustomerGrid } from './CustomerGrid.tsx';
import { CustomersHead } from './CustomersHead.tsx';
import { type CompaniesVisit, sellToCompany } from './companiesVisit.ts';

interface Props {
  visit: CompaniesVisit;
  tabs: ReactNode;
  toSelling: () => void;
}

/** Companies that are served on account, or with a discount. */
export function CompaniesTab({ visit, tabs, toSelling }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Holds the state of loading along with the items, which is why WhenLoaded gets the whole value
  // and not just the list.
  const companies = useStore(visit.list);
  const { search, shown, form } = useStore(visit.store);
  // True only for a list that has arrived with nothing in it. While items is missing, the
  // comparison is undefined === 0, so the button for a new company does not turn primary during
  // loading or after a failure.
  const isEmpty = companies.items?.length === 0;
  return (
    <>
      <CustomersHead
        search={search}
        onSearch={visit.search}
        searchKey="search_company"
        tools={
          <Button kind={isEmpty ? 'primary' : 'secondary'} onPress={() => visit.edit()}>
            + {t('bc_new')}
          </Button>
        }
        tabs={tabs}
      />
      <WhenLoaded loaded={companies} icon={Building2} onRetry={() => void visit.loadAgain()}>
        {(items) =>
          items.length ? (
            <Companies companies={items} search={search} onShow={visit.show} />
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

/**
 * Stands outside the components so that the grid gets the same function at every drawing.
 */
const idOf = ({ id }: BusinessCustomer): string => id;

interface CompaniesProps {
  companies: readonly BusinessCustomer[];
  search: string;
  onShow: (company: BusinessCustomer) => void;
}

/**
 * A component of its own because it uses a hook: WhenLoaded's callback draws it only for a list
 * with items, and a hook must not be called under such a condition.
 */
function Companies({ companies, search, onShow }: CompaniesProps) {
  // The grid takes groups, and companies form a single one without a heading. The array stays the
  // same until the companies change, so typing or opening a dialog does not hand over a new one.
  const groups = useMemo(() => [{ items: companies }], [companies]);
  return (
    <CustomerGrid
      groups={groups}
      list={search}
      idOf={idOf}
      render={(company) => <CompanyCard company={company} onPress={() => onShow(company)} />}
    />
  );
}

function CompanyCard({ company, onPress }: { company: BusinessCustomer; onPress: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const { companyName, contactName, vatId, city, customerDiscountPct } = company;
  // A discount that is missing, null or 0 gets no badge.
  const hasDiscount = (customerDiscountPct ?? 0) > 0;
  // Builds none, one or two lines, so that a card has no empty ones. With a discount of 10 and no
  // contact name, the first line holds just the badge "-10%"; with a VAT id and no city, the
  // second holds just the id at its end.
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
    ...(city || vatId ? [{ text: city, end: vatId && <small>{`${t('vat_id_short')}: ${vatId}`}</small> }] : []),
  ];
  return <CustomerCard name={companyName} lines={lines} onPress={onPress} />;
}
