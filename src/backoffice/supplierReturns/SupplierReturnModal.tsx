import { Plus, Search, X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Stepper } from '../../ui/fields/Stepper.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { stockKey } from '../stock/stockItem.ts';
import { canBook, createReturnForm, type OnBooked, type ReturnFormVisit, unclearHint } from './returnForm.ts';
import style from './SupplierReturnModal.module.css';
import { SUPPLIER_RETURN_REASONS } from './supplierReturn.ts';

interface Props {
  visible: boolean;
  onClose: () => void;
  /** The dialog never closes itself. */
  onBooked: OnBooked;
  /** It may have been booked all the same. */
  onFailed: () => void;
}

/** Sends goods back to their supplier: what, to whom, and why, from left to right. */
export const SupplierReturnModal = ({ visible, ...form }: Props) => visible && <ReturnDialog {...form} />;

function ReturnDialog({ onClose, onBooked, onFailed }: Omit<Props, 'visible'>) {
  const t = useLanguageStore((state) => state.t);
  const [form] = useState(createReturnForm);
  const state = useStore(form.store);
  useEffect(() => {
    void form.loadSuppliers();
    return form.leave;
  }, [form]);
  return (
    <Dialog
      title={t('supplier_return_button')}
      size="columns"
      onClose={onClose}
      footer={
        <>
          <Button main onPress={onClose}>
            {t('cancel')}
          </Button>
          {state.unclear && <Notice text={unclearHint(t)} />}
          <Button
            kind="primary"
            main
            busy={state.busy}
            disabled={!state.busy && !canBook(state)}
            onPress={() => void form.submit(onBooked, onFailed)}
          >
            {t('supplier_return_book')}
          </Button>
        </>
      }
    >
      <div className={style.columns}>
        <Products form={form} />
        <Lines form={form} />
        <About form={form} />
      </div>
    </Dialog>
  );
}

function Products({ form }: { form: ReturnFormVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { search, hits, searching } = useStore(form.store);
  return (
    <section>
      <TextInput
        value={search}
        onChange={form.onSearchChange}
        placeholder={t('supplier_return_search')}
        label={t('supplier_return_search')}
        keyboard="search"
        icon={Search}
        codes
        awaitsKeys
      />
      {searching && <Spinner />}
      <ul>
        {hits.map((item) => (
          <li key={stockKey(item)}>
            <button type="button" className={style.hit} onClick={() => form.add(item)}>
              <span className={style.product}>
                <b>{item.name}</b>
                {item.ean && <small>{item.ean}</small>}
              </span>
              <Plus />
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}

function Lines({ form }: { form: ReturnFormVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { lines } = useStore(form.store);
  return (
    <section className={style.lines}>
      <h3>{t('supplier_return_items')}</h3>
      {lines.length ? (
        <ul>
          {lines.map(({ key, name, ean, quantity }) => (
            <li key={key} className={style.line}>
              <span className={style.product}>
                <b>{name}</b>
                {ean && <small>{ean}</small>}
              </span>
              <Stepper
                name={name}
                value={quantity}
                onLess={() => form.less(key)}
                onMore={() => form.more(key)}
                onType={(pieces) => form.type(key, pieces)}
              />
              <IconButton icon={X} label={`${t('remove')} — ${name}`} quiet onPress={() => form.remove(key)} />
            </li>
          ))}
        </ul>
      ) : (
        <p>{t('supplier_return_no_items')}</p>
      )}
    </section>
  );
}

const OTHER = 'other supplier';

function About({ form }: { form: ReturnFormVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { suppliers, supplierId, freeName, reason, notes } = useStore(form.store);
  return (
    <section>
      <Field label={t('supplier_return_supplier')}>
        {freeName === null ? (
          <Chips
            items={[
              ...suppliers.map(({ id, name }) => ({ key: id, label: name })),
              { key: OTHER, label: t('supplier_return_supplier_custom') },
            ]}
            value={supplierId ?? ''}
            onChange={(key) => (key === OTHER ? form.typeSupplier('') : form.chooseSupplier(key))}
            wrap
          />
        ) : (
          <TextInput
            value={freeName}
            onChange={form.typeSupplier}
            placeholder={t('supplier_return_supplier')}
            autoFocus
          />
        )}
      </Field>
      <Field label={t('supplier_return_reason')}>
        <Chips
          items={SUPPLIER_RETURN_REASONS.map(({ code, labelKey }) => ({ key: code, label: t(labelKey) }))}
          value={reason}
          onChange={form.chooseReason}
          wrap
        />
      </Field>
      <Field label={t('supplier_return_notes')} inside>
        <TextInput value={notes} onChange={form.changeNotes} lines={3} />
      </Field>
    </section>
  );
}
