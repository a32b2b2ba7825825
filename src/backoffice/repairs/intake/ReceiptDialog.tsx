/*
 * Asks for a receipt number, shows what was bought on that receipt and hands the chosen item to
 * the caller. Typing, searching and the result all live in the search object; this dialog only
 * draws its store. Enter and the button start the same search, and a hit shows the date, a
 * warranty badge where it applies and one choice per item. Each change of the number goes through
 * search.type, which drops the old result, so the items shown do not outlast the number they
 * belong to.
 */
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { formatPrintDate, PAPER_LOCALE } from '../../../i18n/printLocale.ts';
import { Button } from '../../../ui/Button.tsx';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { Choice } from '../../../ui/fields/Choice.tsx';
import { Field } from '../../../ui/fields/Field.tsx';
import { TextInput } from '../../../ui/fields/TextInput.tsx';
import { JobBadge } from '../../jobs/JobBadge.tsx';
import { jobTime } from '../../jobs/jobTime.ts';
import style from './ReceiptDialog.module.css';
import type { BoughtItem, ReceiptSearch } from './receiptSearch.ts';

interface Props {
  /**
   * Made by the caller, one for each opening, so a dialog opened again starts with an empty
   * number.
   */
  search: ReceiptSearch;
  /**
   * Gets the item as it stands on the receipt. This dialog does not call onClose afterwards:
   * whoever takes the item also has to close it.
   */
  onTake: (item: BoughtItem) => void;
  onClose: () => void;
}

/** Takes the piece from the receipt with which it was bought, and tells whether it is still under warranty. */
export function ReceiptDialog({ search, onTake, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  // An empty error means that there is none and becomes undefined for the field. Before a search
  // and after a failed one, found is null and the list is left out.
  const { number, searching, found, error } = useStore(search.store);
  // Enter is not blocked by an empty number as the button is; searchReceipt returns at once in
  // that case, and also while a search is running.
  const start = () => void search.searchReceipt();
  return (
    <Dialog title={t('repair_from_receipt')} size="code" onClose={onClose}>
      <div className={style.content}>
        <Field label={t('repair_receipt_search_hint')} error={error || undefined}>
          <div className={style.number}>
            <TextInput
              value={number}
              onChange={search.type}
              placeholder={t('repair_receipt_number')}
              label={t('repair_receipt_number')}
              enterKey="search"
              capitals
              codes
              awaitsKeys
              autoFocus
              onEnter={start}
            />
            <Button busy={searching} disabled={!number.trim()} onPress={start}>
              {t('confirm')}
            </Button>
          </div>
        </Field>
        {found && (
          <>
            <div className={style.bought}>
              <span>
                <span>{t('receipt_date')}</span> {jobTime(found.createdAt)}
              </span>
              {found.warrantyActive && (
                <JobBadge
                  tone="success"
                  text={t('repair_warranty_active', { date: formatPrintDate(new Date(found.createdAt), PAPER_LOCALE) })}
                />
              )}
            </div>
            {found.warrantyActive && <p className={style.hint}>{t('repair_warranty_hint')}</p>}
            <p className={style.label}>{t('repair_receipt_items')}</p>
            <div className={style.items}>
              {found.items.map((item, index) => (
                <Choice
                  // biome-ignore lint/suspicious/noArrayIndexKey: a receipt never changes
                  key={index}
                  label={`${item.productName} ×${item.quantity}`}
                  hint={item.serialNumber ? `SN: ${item.serialNumber}` : undefined}
                  onPress={() => onTake(item)}
                />
              ))}
            </div>
          </>
        )}
      </div>
    </Dialog>
  );
}
