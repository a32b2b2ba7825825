import { ShoppingCart, Users } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Button } from '../../ui/Button.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { PosContactForm } from '../form/PosContactForm.tsx';
import { addressOf, type PosContact } from '../posContact.ts';
import { WhenLoaded } from '../WhenLoaded.tsx';
import { AccountDialog } from './AccountDialog.tsx';
import { CustomerCard, CustomerGrid } from './CustomerGrid.tsx';
import { CustomersHead } from './CustomersHead.tsx';
import { nameOf, type PeopleVisit, type Person, sellToContact } from './peopleVisit.ts';

interface Props {
  visit: PeopleVisit;
  tabs: ReactNode;
  toSelling: () => void;
}

/** People with an account at the service, and the shop's own card index. */
export function PeopleTab({ visit, tabs, toSelling }: Props) {
  const t = useLanguageStore((state) => state.t);
  const people = useStore(visit.list);
  const { search, searching, account } = useStore(visit.store);
  const find = () => void visit.handleSearch();
  return (
    <>
      <CustomersHead
        search={search}
        onSearch={visit.type}
        searchKey="search_customer"
        onFind={find}
        tools={
          <>
            <Button onPress={find}>{t('confirm')}</Button>
            <Button onPress={visit.beginContact}>+ {t('contact_new_private')}</Button>
          </>
        }
        tabs={tabs}
      />
      {searching ? (
        <Spinner large />
      ) : (
        <WhenLoaded loaded={people} icon={Users} onRetry={find}>
          {(items) =>
            items.length ? (
              <People people={items} visit={visit} toSelling={toSelling} />
            ) : (
              <EmptyState
                icon={Users}
                title={t(search.trim() ? 'search_none' : 'customers_search_hint')}
                hint={search.trim() && t('search_none_hint')}
              />
            )
          }
        </WhenLoaded>
      )}
      {account && <AccountDialog key={account.id} account={account} onClose={visit.closeAccount} />}
      <ContactForms visit={visit} />
    </>
  );
}

/** The number first, then what else is known. */
const linesOf = (phone: string | null | undefined, ...more: (string | null | undefined)[]) =>
  [{ text: phone, standsOut: true }, ...more.map((text) => ({ text }))].filter(({ text }) => text);

const idOf = ({ account, contact }: Person): string | undefined => (account ?? contact)?.id;

interface PeopleProps {
  people: readonly Person[];
  visit: PeopleVisit;
  toSelling: () => void;
}

function People({ people, visit, toSelling }: PeopleProps) {
  const t = useLanguageStore((state) => state.t);
  const groups = useMemo(
    () => [
      { items: people.filter(({ account }) => account) },
      { heading: t('customers_from_register'), items: people.filter(({ contact }) => contact) },
    ],
    [people, t],
  );
  return (
    <CustomerGrid
      groups={groups}
      idOf={idOf}
      render={({ account, contact }) =>
        account ? (
          <CustomerCard
            name={account.name}
            lines={linesOf(account.phone, account.email)}
            onPress={() => visit.handleSelectCustomer(account)}
          />
        ) : (
          contact && <ContactCard contact={contact} onEdit={() => visit.edit(contact)} toSelling={toSelling} />
        )
      }
    />
  );
}

interface ContactCardProps {
  contact: PosContact;
  onEdit: () => void;
  toSelling: () => void;
}

function ContactCard({ contact, onEdit, toSelling }: ContactCardProps) {
  const t = useLanguageStore((state) => state.t);
  const { isJewelry } = useBusinessMode();
  const lines = linesOf(contact.phone, addressOf(contact), contact.email);
  return (
    <CustomerCard name={nameOf(contact)} lines={lines} onPress={onEdit}>
      {isJewelry && contact.id && (
        <Button icon={ShoppingCart} onPress={() => sellToContact(contact, toSelling)}>
          {t('contact_use_in_pos')}
        </Button>
      )}
    </CustomerCard>
  );
}

function ContactForms({ visit }: { visit: PeopleVisit }) {
  const { edited, newPhone } = useStore(visit.store);
  return (
    <>
      <PosContactForm
        visible={edited !== null}
        phone={edited?.phone ?? ''}
        contact={edited ?? undefined}
        onCancel={() => visit.edit(null)}
        onSaved={visit.noteEdited}
        onDeleted={visit.noteDeleted}
      />
      <PosContactForm
        visible={newPhone !== null}
        phone={newPhone ?? ''}
        editablePhone
        onCancel={visit.closeNew}
        onSaved={visit.noteNew}
        onOpenExisting={visit.openExisting}
      />
    </>
  );
}
