import { useLanguageStore } from '../../i18n/languageStore.ts';

const KEYS: Readonly<Record<string, string>> = {
  items_required: 'purchase_err_items_required',
  item_description_required: 'purchase_err_item_description',
  item_metal_invalid: 'purchase_err_item_metal',
  item_fineness_invalid: 'purchase_err_item_fineness',
  item_weight_invalid: 'purchase_err_item_weight',
  item_amount_invalid: 'purchase_err_item_amount',
  item_amount_required: 'purchase_err_item_amount_required',
  total_invalid: 'purchase_err_total',
  seller_name_required: 'purchase_err_seller_name',
  seller_address_required: 'purchase_err_seller_address',
  seller_id_required: 'purchase_err_id_required',
  seller_id_type_invalid: 'purchase_err_id_type',
  payout_method_invalid: 'purchase_err_payout',
  payout_iban_required: 'purchase_err_iban',
  birth_date_invalid: 'purchase_err_birth_date',
  no_permission: 'purchase_err_no_permission',
  jewelry_mode_required: 'purchase_err_jewelry_only',
  register_locked: 'register_locked',
  reason_required: 'purchase_err_reason_required',
  already_cancelled: 'purchase_err_already_cancelled',
};

/** Why the service refuses something about purchases, and which of the items it means. */
export function mapError(code: string | undefined, itemIndex?: unknown): string {
  const { t } = useLanguageStore.getState();
  const key = code && Object.hasOwn(KEYS, code) ? KEYS[code] : undefined;
  const text = key ? t(key) : [t('error'), code && `(${code})`].filter(Boolean).join(' ');
  return typeof itemIndex === 'number' ? `${text} (${t('purchase_item')} ${itemIndex + 1})` : text;
}
