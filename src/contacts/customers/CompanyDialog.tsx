/*
 * Shows one company with its contact details, discount and notes, and offers to sell to it, edit
 * it or delete it. It keeps no state and changes nothing itself: each button calls a function of
 * the caller, who also decides when the dialog goes away. Details that are missing are left out
 * instead of shown empty.
 */
import { Building2, type LucideIcon, Mail, MapPin, Pencil, Phone, Trash2, User, X } from 'lucide-react';
import type { BusinessCustomer } from '../../cart/businessCustomer.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { addressOf } from '../posContact.ts';
import style from './CompanyDialog.module.css';

interface Props {
  company: BusinessCustomer;
  onUse: () => void;
  onEdit: () => void;
  onDelete: () => void;
  onClose: () => void;
}

/** All that is known of a company, and what can be done for it. */
export function CompanyDialog({ company, onUse, onEdit, onDelete, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { companyName, vatId, customerDiscountPct, notes } = company;
  // Missing, null and 0 all mean no discount; without a VAT id as well, the whole first paragraph
  // is left out.
  const hasDiscount = (customerDiscountPct ?? 0) > 0;
  // The rows in the order they are drawn, each an icon and its text; a row without text is
  // skipped. The icon's name serves as the React key, so an icon may stand here only once. The
  // address needs a street or a city; without either the row is null, whatever else addressOf
  // might make of the company.
  const known: [LucideIcon, string | null | undefined][] = [
    [User, company.contactName],
    [Mail, company.email],
    [Phone, company.phone],
    [MapPin, company.street || company.city ? addressOf(company) : null],
  ];
  return (
    <Dialog
      title={companyName}
      named
      icon={Building2}
      onClose={onClose}
      actions={<IconButton icon={X} label={t('close')} quiet onPress={onClose} />}
      footer={
        <Button kind="primary" main onPress={onUse}>
          {t('bc_use_in_pos')}
        </Button>
      }
    >
      <div className={style.company}>
        {(vatId || hasDiscount) && (
          <p className={style.first}>
            <span>{vatId && `${t('vat_id_short')}: ${vatId}`}</span>
            {hasDiscount && (
              <strong>
                {t('bc_discount')}: -{customerDiscountPct}%
              </strong>
            )}
          </p>
        )}
        {known.map(
          ([Icon, text]) =>
            text && (
              <p key={Icon.displayName}>
                <Icon />
                <span>{text}</span>
              </p>
            ),
        )}
        {notes && <em>{notes}</em>}
      </div>
      <div className={style.actions}>
        <Button icon={Pencil} onPress={onEdit}>
          {t('edit')}
        </Button>
        <Button kind="remove" icon={Trash2} onPress={onDelete}>
          {t('delete')}
        </Button>
      </div>
    </Dialog>
  );
}
