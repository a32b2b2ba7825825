import { createStore } from 'zustand';
import type { BusinessCustomer } from '../../cart/businessCustomer.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { typedNumber } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { editedRecord } from '../../service/editedRecord.ts';
import { isSame, newRecord } from '../../service/newRecord.ts';
import { isOutcomeOpen } from '../../service/openChoices.ts';
import { failureText } from '../../service/refusalText.ts';
import { BUSINESS_CUSTOMERS, fetchBusinessCustomers, readBusinessCustomers } from './businessCustomers.ts';

/** What is typed, each as a text until it is saved. */
export type CompanyFields = Record<Exclude<keyof BusinessCustomer, 'id'>, string>;

type Body = Omit<BusinessCustomer, 'id'>;

interface CompanyFormState {
  fields: CompanyFields;
  saving: boolean;
}

const fieldsFor = (company: Partial<BusinessCustomer>): CompanyFields => ({
  companyName: company.companyName ?? '',
  vatId: company.vatId ?? '',
  contactName: company.contactName ?? '',
  email: company.email ?? '',
  phone: company.phone ?? '',
  street: company.street ?? '',
  postalCode: company.postalCode ?? '',
  city: company.city ?? '',
  country: company.country ?? 'CH',
  customerDiscountPct: String(company.customerDiscountPct ?? 0),
  notes: company.notes ?? '',
});

const bodyOf = ({ companyName, country, customerDiscountPct, ...others }: CompanyFields): Body => ({
  companyName,
  ...Object.fromEntries(Object.entries(others).map(([name, text]) => [name, text || null])),
  country: country || 'CH',
  customerDiscountPct: typedNumber(customerDiscountPct) || 0,
});

export type CompanyForm = ReturnType<typeof createCompanyForm>;

/** One opening of the form for a company: a new one, or the one that is given. */
export function createCompanyForm(company?: BusinessCustomer) {
  const store = createStore<CompanyFormState>(() => ({ fields: fieldsFor(company ?? {}), saving: false }));
  /** The company at the service, once it is there. */
  let id = company?.id;
  const created = newRecord<Body>(BUSINESS_CUSTOMERS, async (sent) =>
    (await fetchBusinessCustomers(sent.companyName)).find((each) => isSame(bodyOf(fieldsFor(each)), sent)),
  );

  const tellError = (text: string) => showAlert(useLanguageStore.getState().t('error'), text);

  const edit = editedRecord(company ? bodyOf(fieldsFor(company)) : null);
  async function readNow(): Promise<Body | undefined> {
    const now = (await fetchBusinessCustomers()).find((each) => each.id === id);
    return now && bodyOf(fieldsFor(now));
  }
  /** The company as it was sent and answered. */
  const update = (typed: Body): Promise<object> =>
    edit(typed, readNow, async (body) => ({
      ...body,
      ...fieldsOf((await api.put(`${BUSINESS_CUSTOMERS}/${encodeURIComponent(id ?? '')}`, body)).data),
    }));

  /** What was typed since an unclear try follows it as an update. */
  async function create(body: Body): Promise<object> {
    const { stored, isAsAsked } = await created.create(body);
    id = readBusinessCustomers([stored])[0]?.id;
    return id && !isAsAsked ? update(body) : stored;
  }

  return {
    store,
    isNew: !company,
    type: (name: keyof CompanyFields, text: string): void =>
      store.setState(({ fields }) => ({ fields: { ...fields, [name]: text } })),

    /** The company as the service has it now; nothing when it could not be saved, which is said. */
    save: async (): Promise<BusinessCustomer | undefined> => {
      const { t } = useLanguageStore.getState();
      const { fields, saving } = store.getState();
      if (saving) return undefined;
      const body = bodyOf(fields);
      const percent = body.customerDiscountPct ?? 0;
      if (!body.companyName.trim()) return void tellError(t('bc_company_required'));
      if (percent < 0 || percent > 100) return void tellError(t('voucher_value_invalid_percent'));
      store.setState({ saving: true });
      try {
        const answer = await (id ? update(body) : create(body));
        return readBusinessCustomers([{ id, ...body, ...fieldsOf(answer) }])[0];
      } catch (error) {
        if (isOutcomeOpen(error)) return void tellError(failureText(error));
        return void tellError(errorCodeOf(error) ?? (messageOf(error) || t('save_failed')));
      } finally {
        store.setState({ saving: false });
      }
    },
  };
}
