/*
 * Draws the receipt card of the settings and lets somebody edit what goes on the receipts. The
 * outer component follows the loading state and shows a spinner, an error with a retry, or the
 * form. The form writes each change straight into the settings store, which holds it until the
 * save button sends it.
 */
import { ReceiptText, WifiOff } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { fullVatNumber } from '../../printing/layouts/receiptRows.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { handleReceiptTestPrint } from '../printers/printerActions.ts';
import { useSettings } from '../settingsStore.ts';
import { LogoField } from './LogoField.tsx';
import style from './ReceiptCard.module.css';

/** Everything prints in this currency. */
const CURRENCY = 'CHF';

/**
 * Each name is a property of the receipt settings, and each key a translation key that also yields
 * the placeholder's: receipt_header gives receipt_header_placeholder. The literal types from "as
 * const" let a name index the settings.
 */
const TEXT_FIELDS = [
  { name: 'bonHeader', key: 'receipt_header', lines: 3 },
  { name: 'bonFooter', key: 'receipt_footer', lines: 3 },
  { name: 'taxInformation', key: 'receipt_tax_info', lines: 2 },
] as const;

/** What the location prints on its receipts. */
export function ReceiptCard() {
  const t = useLanguageStore((state) => state.t);
  // Selected alone, so that typing in the form, which replaces receiptSettings, doesn't render the
  // whole card again.
  const state = useSettings(({ receiptState }) => receiptState);
  // Sets the state back to "loading" before it reads, so a press on retry replaces the error with
  // the spinner.
  const load = useSettings(({ fetchReceiptSettings }) => fetchReceiptSettings);
  return (
    <Card title={t('settings_card_receipt')} icon={ReceiptText}>
      {state === 'loading' && <Spinner large />}
      {state === 'failed' && (
        <EmptyState
          icon={WifiOff}
          title={t('menu_manager_load_error')}
          action={<Button onPress={() => void load()}>{t('menu_manager_retry')}</Button>}
        />
      )}
      {state === 'loaded' && <ReceiptForm />}
    </Card>
  );
}

/**
 * Mounted only in the state "loaded", because editReceipt drops changes in the other two. Unsaved
 * edits live in the store, not here, so they outlast an unmount during a reload.
 */
function ReceiptForm() {
  const t = useLanguageStore((state) => state.t);
  const { receiptSettings, receiptSaving, editReceipt, handleReceiptSave } = useSettings((state) => state);
  // Shown but not editable here; when it comes back empty, the row says that the number is
  // missing.
  const vatNumber = fullVatNumber(receiptSettings.vatNumber, t);
  return (
    <>
      <LogoField />
      {TEXT_FIELDS.map(({ name, key, lines }) => (
        <Field key={name} label={t(key)}>
          <TextInput
            lines={lines}
            value={receiptSettings[name] ?? ''}
            placeholder={t(`${key}_placeholder`)}
            onChange={(text) => editReceipt({ [name]: text })}
          />
        </Field>
      ))}
      <dl className={style.fixed}>
        <dt>{t('vat_number_label')}</dt>
        <dd>{vatNumber ? `${vatNumber} — ${t('vat_auto_printed')}` : t('vat_number_missing')}</dd>
        <dt>{t('receipt_currency')}</dt>
        <dd>{CURRENCY}</dd>
      </dl>
      <section className={style.more}>
        <h3>{t('settings_more_options')}</h3>
        <Switch
          label={t('receipt_open_drawer')}
          checked={receiptSettings.openDrawerOnPrint === true}
          onChange={(openDrawerOnPrint) => editReceipt({ openDrawerOnPrint })}
        />
      </section>
      <div className={style.buttons}>
        <Button onPress={() => void handleReceiptTestPrint()}>{t('receipt_test_print')}</Button>
        <Button busy={receiptSaving} onPress={() => void handleReceiptSave()}>
          {t('save')}
        </Button>
      </div>
    </>
  );
}
