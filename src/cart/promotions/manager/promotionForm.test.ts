/*
 * Checks what readPromotionForm makes of typed text: the body to be sent, or the message about the
 * first mistake.
 */
import { expect, test } from 'vitest';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { EMPTY_PROMOTION_FORM, type PromotionForm, readPromotionForm } from './promotionForm.ts';

const { t } = useLanguageStore.getState();
/**
 * Name and value are valid here, so a row gives only the fields it is about.
 */
const read = (fields: Partial<PromotionForm>) =>
  readPromotionForm({ ...EMPTY_PROMOTION_FORM, name: ' Apéro ', value: '10', ...fields }, t);

const plain = {
  name: 'Apéro',
  discountType: 'PERCENTAGE',
  discountValue: 10,
  scope: 'ALL',
  categoryIds: [],
  productIds: [],
  isActive: true,
};

test.each<[Partial<PromotionForm>, object]>([
  [{}, plain],
  [{ value: '12.4' }, { ...plain, discountValue: 12 }],
  [
    { discountType: 'FIXED_AMOUNT', value: '2,50' },
    { ...plain, discountType: 'FIXED_AMOUNT', discountValue: 250 },
  ],
  [
    { scope: 'PRODUCT', productIds: ['a'], categoryIds: ['c'] },
    { ...plain, scope: 'PRODUCT', productIds: ['a'] },
  ],
  [
    { weekdays: [0, 1], timeFrom: ' 7:30 ', validFrom: '2026-02-31' },
    { ...plain, weekdays: [0, 1], timeFrom: '7:30', validFrom: '2026-02-31' },
  ],
])('%j is sent', (fields, body) => {
  // The round trip through JSON leaves out undefined fields, so the body is compared as it would
  // be sent.
  expect(JSON.parse(JSON.stringify(read(fields)))).toEqual({ body });
});

// The limits for percent hold for what was typed, not for the rounded number: 0.5 is refused
// although it would round to 1. An amount is rounded first, so 0.004 becomes 0 Rappen and is
// refused.
test.each<[Partial<PromotionForm>, string]>([
  [{ name: ' ' }, 'Name *'],
  [{ value: '' }, t('promotion_value_invalid')],
  [{ value: '0.5' }, t('promotion_value_invalid')],
  [{ value: '100.5' }, t('promotion_value_invalid')],
  [{ discountType: 'FIXED_AMOUNT', value: '0.004' }, t('promotion_value_invalid')],
  [{ discountType: 'FIXED_AMOUNT', value: 'Infinity' }, t('promotion_value_invalid')],
  [{ scope: 'CATEGORY', productIds: ['a'] }, t('promotion_scope_pick')],
  [{ timeFrom: '24:00' }, t('promotion_time_invalid')],
  [{ timeTo: '7:5' }, t('promotion_time_invalid')],
  [{ timeTo: ' ' }, t('promotion_time_invalid')],
  [{ validUntil: '2026-8-1' }, t('promotion_date_invalid')],
])('%j is refused', (fields, error) => {
  expect(read(fields)).toEqual({ error });
});
