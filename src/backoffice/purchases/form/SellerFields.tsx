import { Search } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useStore } from 'zustand';
import { contactName, type PosContact } from '../../../contacts/posContact.ts';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Chips } from '../../../ui/fields/Chips.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { Switch } from '../../../ui/fields/Switch.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { Notice } from '../../../ui/Notice.tsx';
import { ID_TYPES, idTypeKey, type MetalPrices, moneyText } from '../purchase.ts';
import type { PurchaseDraft } from './purchaseDraft.ts';
import { isIdRequired, type PurchaseForm } from './purchaseForm.ts';
import style from './SellerFields.module.css';
import { detailOf } from './sellerSearch.ts';

interface Props {
  draft: PurchaseDraft;
  metalPrices: MetalPrices | null;
}

/** Whose gold it is, and the document that proves it. */
export function SellerFields({ draft, metalPrices }: Props) {
  const t = useLanguageStore((state) => state.t);
  const typed = useStore(draft.store);
  const { sellerIdType, idVerified } = typed.seller;
  const needsId = isIdRequired(typed, metalPrices);
  const amount = moneyText(metalPrices?.idThresholdCents ?? 0, metalPrices?.currency ?? '');
  return (
    <div className={style.fields}>
      <h3>{t('purchase_seller')}</h3>
      <KnownSellers draft={draft} />
      <Typed draft={draft} name="sellerName" label={t('purchase_seller_name')} required capitals="names" />
      <Typed draft={draft} name="sellerStreet" label={t('street')} required />
      <div className={style.place}>
        <Typed draft={draft} name="sellerPostalCode" label={t('purchase_postal_code')} keyboard="tel" />
        <Typed draft={draft} name="sellerCity" label={t('city')} required capitals="names" />
      </div>
      <Typed
        draft={draft}
        name="sellerBirthDate"
        label={`${t('purchase_birth_date')} (${t('purchase_birth_date_format')})`}
        keyboard="tel"
      />

      <h3>
        {t('purchase_id_document')}
        {needsId && ' *'}
      </h3>
      {needsId && <Notice text={t('purchase_id_required_hint', { amount })} />}
      <Chips
        items={ID_TYPES.map((key) => ({ key, label: t(idTypeKey(key)) }))}
        value={sellerIdType || []}
        onChange={(type) => draft.typeSeller({ sellerIdType: type === sellerIdType ? '' : type })}
        wrap
      />
      <div className={style.document}>
        <Typed draft={draft} name="sellerIdNumber" label={t('purchase_id_number')} capitals />
        <Typed draft={draft} name="sellerIdIssuer" label={t('purchase_id_issuer')} />
      </div>
      <Switch
        label={t('purchase_id_checked_switch')}
        checked={idVerified}
        onChange={(checked) => draft.typeSeller({ idVerified: checked })}
      />
    </div>
  );
}

interface TypedProps extends Omit<ComponentProps<typeof TextInput>, 'value' | 'onChange' | 'label'> {
  draft: PurchaseDraft;
  name: Exclude<keyof PurchaseForm, 'idVerified'>;
  label: string;
  required?: boolean;
}

function Typed({ draft, name, label, required = false, ...input }: TypedProps) {
  const value = useStore(draft.store, ({ seller }) => seller[name]);
  return (
    <Field label={label} required={required} inside>
      <TextInput value={value} onChange={(text) => draft.typeSeller({ [name]: text })} ofPerson {...input} />
    </Field>
  );
}

/** Whoever has been here before need not spell the address again. What is found lies over the fields: nothing moves. */
function KnownSellers({ draft }: { draft: PurchaseDraft }) {
  const t = useLanguageStore((state) => state.t);
  const { text, hits } = useStore(draft.search.store);
  return (
    <div className={style.search}>
      <TextInput
        value={text}
        onChange={draft.search.type}
        placeholder={t('purchase_contact_search')}
        label={t('purchase_contact_search')}
        keyboard="search"
        icon={Search}
        codes
        ofPerson
      />
      {hits.length > 0 && (
        <ul className={style.hits}>
          {hits.map((contact, index) => (
            <li key={contact.id ?? index}>
              <KnownSeller contact={contact} onPress={() => draft.chooseContact(contact)} />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

function KnownSeller({ contact, onPress }: { contact: PosContact; onPress: () => void }) {
  return (
    <button type="button" onClick={onPress}>
      <b>{contactName(contact)}</b>
      <small>{detailOf(contact)}</small>
    </button>
  );
}
