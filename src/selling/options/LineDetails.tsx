import clsx from 'clsx';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { type ServiceField, serviceFieldsOf } from '../../shop/products/productEntry.ts';
import { Button } from '../../ui/Button.tsx';
import { Chips } from '../../ui/fields/Chips.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import type { DraftProps } from './LineChoices.tsx';
import style from './ProductOptionsModal.module.css';

/** What is written about the line: note, details of a service, serial number. */
export function LineDetails({ source: { product, editItem }, draft, change }: DraftProps) {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  const [serialAdded, setSerialAdded] = useState(false);
  const serialOpen = serialAdded || !!product.requiresSerial || !!editItem?.serialNumber;
  // It is scanned, wherever the focus went in between.
  const lacksSerial = !!product.requiresSerial && !editItem?.serialNumber;
  const fields = serviceFieldsOf(product);
  // Where there is nothing to choose, the first detail can be typed or scanned at once.
  const asksDetailsOnly =
    !editItem && !product.variants?.length && !product.optionGroups?.length && !product.addons?.length;
  return (
    <>
      <Field label={t('note')}>
        <TextInput value={draft.note} onChange={(note) => change({ note })} placeholder={t('cart_item_note')} />
      </Field>
      {fields.length > 0 && (
        <section className={style.details} aria-label={t('service_fields_title')}>
          <h3 className={style.heading}>{t('service_fields_title')}</h3>
          {fields.map((field) => (
            <ServiceFieldInput
              key={field.key}
              field={field}
              value={draft.serviceValues[field.key] ?? ''}
              onChange={(value) => change({ serviceValues: { ...draft.serviceValues, [field.key]: value } })}
              autoFocus={asksDetailsOnly && !lacksSerial}
            />
          ))}
        </section>
      )}
      {serialOpen ? (
        <Field label={t('serial_number')} required={!!product.requiresSerial}>
          <TextInput
            value={draft.serialNumber}
            onChange={(serialNumber) => change({ serialNumber })}
            placeholder="SN…"
            capitals
            codes
            awaitsKeys
            autoFocus={serialAdded || lacksSerial}
          />
        </Field>
      ) : isFood ? null : (
        <div>
          <Button kind="quiet" icon={Plus} onPress={() => setSerialAdded(true)}>
            {t('serial_add')}
          </Button>
        </div>
      )}
    </>
  );
}

interface ServiceFieldProps {
  field: ServiceField;
  value: string;
  onChange: (value: string) => void;
  autoFocus: boolean;
}

function ServiceFieldInput({ field, value, onChange, autoFocus }: ServiceFieldProps) {
  const { label, type, options = [], required } = field;
  // What an edited line has stays in sight, also when it is no longer offered.
  const offered = value && !options.includes(value) ? [...options, value] : options;
  const isChoice = type === 'select' && options.length > 0;
  return (
    <div className={clsx(isChoice && style.wholeRow)}>
      <Field label={label} required={required}>
        {isChoice ? (
          <Chips
            items={offered.map((option) => ({ key: option, label: option }))}
            value={value}
            onChange={(option) => onChange(option === value ? '' : option)}
          />
        ) : (
          <TextInput
            value={value}
            onChange={onChange}
            placeholder={label}
            keyboard={type === 'number' ? 'decimal' : 'text'}
            autoFocus={autoFocus}
          />
        )}
      </Field>
    </div>
  );
}
