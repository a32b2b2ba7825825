/*
 * Holds a promotion as typed and turns it into the body for the service. readPromotionForm checks
 * name, value, scope, times and dates in that order and stops at the first mistake, so its caller
 * gets either one message or a body.
 */
import type { Translate } from '../../../i18n/languageStore.ts';
import type { PromotionScope } from '../promotion.ts';

/** A new promotion as it is typed. */
export interface PromotionForm {
  name: string;
  discountType: 'PERCENTAGE' | 'FIXED_AMOUNT';
  /**
   * Percent or CHF, depending on discountType; a comma may stand for the decimal point.
   */
  value: string;
  scope: PromotionScope;
  categoryIds: string[];
  productIds: string[];
  weekdays: number[];
  timeFrom: string;
  timeTo: string;
  validFrom: string;
  validUntil: string;
}

export const EMPTY_PROMOTION_FORM: PromotionForm = {
  name: '',
  discountType: 'PERCENTAGE',
  value: '',
  scope: 'ALL',
  categoryIds: [],
  productIds: [],
  weekdays: [],
  timeFrom: '',
  timeTo: '',
  validFrom: '',
  validUntil: '',
};

/** Whole percent, or Rappen; null for a value that no promotion can have. */
function readValue({ discountType, value }: PromotionForm): number | null {
  const typed = Number.parseFloat(value.replace(',', '.'));
  // Checked before rounding: 12.4 gives 12, but 100.5 is refused. Text without a number is NaN,
  // which fails both comparisons.
  if (discountType === 'PERCENTAGE') return typed >= 1 && typed <= 100 ? Math.round(typed) : null;
  // "2,50" gives 250. Here rounding comes first, so 0.004 becomes 0 and is refused below.
  const cents = Math.round(typed * 100);
  return cents >= 1 && Number.isFinite(cents) ? cents : null;
}

/**
 * An empty field passes, but one with only blanks does not, as its trimmed text fails the pattern.
 */
const isTime = (text: string): boolean => text === '' || /^([01]?\d|2[0-3]):[0-5]\d$/.test(text.trim());
const isDate = (text: string): boolean => text === '' || /^\d{4}-\d\d-\d\d$/.test(text.trim());

/** What the service is sent for the new promotion, or the text about the first thing that is wrong. */
export function readPromotionForm(form: PromotionForm, t: Translate): { error: string } | { body: object } {
  const { discountType, scope, categoryIds, productIds, weekdays } = form;
  const name = form.name.trim();
  if (!name) return { error: `${t('promotion_name')} *` };
  const discountValue = readValue(form);
  if (discountValue === null) return { error: t('promotion_value_invalid') };
  if ((scope === 'CATEGORY' && !categoryIds.length) || (scope === 'PRODUCT' && !productIds.length))
    return { error: t('promotion_scope_pick') };
  if (!isTime(form.timeFrom) || !isTime(form.timeTo)) return { error: t('promotion_time_invalid') };
  if (!isDate(form.validFrom) || !isDate(form.validUntil)) return { error: t('promotion_date_invalid') };
  // Ids picked for another scope stay in the form but are not sent. An empty optional field
  // becomes undefined and so drops out of the JSON.
  return {
    body: {
      name,
      discountType,
      discountValue,
      scope,
      categoryIds: scope === 'CATEGORY' ? categoryIds : [],
      productIds: scope === 'PRODUCT' ? productIds : [],
      weekdays: weekdays.length ? weekdays : undefined,
      timeFrom: form.timeFrom.trim() || undefined,
      timeTo: form.timeTo.trim() || undefined,
      validFrom: form.validFrom.trim() || undefined,
      validUntil: form.validUntil.trim() || undefined,
      isActive: true,
    },
  };
}
