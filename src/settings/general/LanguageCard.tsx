/*
 * Lets somebody choose the language of the register, the language of its receipts and the views it
 * shows first. The languages live in the language store and go straight to its setters. The views
 * live in the settings store, where changeDevice sets them at once and then stores them on the
 * device, so nothing here waits for a save button. Which view choices appear depends on the
 * business mode and on whether the user is the owner.
 */
import { Languages } from 'lucide-react';
import { LANGUAGES, RECEIPT_LANGUAGES, useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { useBusinessMode } from '../../shop/businessMode.ts';
import { Card } from '../../ui/Card.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Segments } from '../../ui/fields/Segments.tsx';
import { Select } from '../../ui/fields/Select.tsx';
import { useSettings } from '../settingsStore.ts';

/**
 * A code that is missing from LANGUAGES is shown as it stands. The receipt languages are a list of
 * their own, so an entry there still gets a label when it has no flag and name here.
 */
const languageName = (code: string): string => {
  const language = LANGUAGES.find((each) => each.code === code);
  return language ? `${language.flag} ${language.name}` : code;
};

/** How this register speaks, and what it shows first. */
export function LanguageCard() {
  const { t, language, setLanguage, receiptLanguage, setReceiptLanguage } = useLanguageStore();
  return (
    <Card title={t('settings_card_language_order')} icon={Languages}>
      <Field label={t('settings_language')}>
        <Select
          value={language}
          options={LANGUAGES.map(({ code }) => ({ key: code, label: languageName(code) }))}
          onChange={setLanguage}
        />
      </Field>
      <Field label={t('settings_receipt_language')} hint={t('settings_receipt_language_hint')}>
        <Select
          value={receiptLanguage}
          options={RECEIPT_LANGUAGES.map((code) => ({
            key: code,
            label: code === 'auto' ? t('receipt_language_auto') : languageName(code),
          }))}
          onChange={setReceiptLanguage}
        />
      </Field>
      <FirstViews />
    </Card>
  );
}

/**
 * The choice between eating in and picking up makes sense only for food, so it is left out in any
 * other business mode; its stored value is not touched by that.
 */
function FirstViews() {
  const t = useLanguageStore((state) => state.t);
  const { isFood } = useBusinessMode();
  // Anybody but the owner still sees the field for the sales view, but with a hint in place of the
  // segments. The table view below is open to everybody.
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  const { defaultOrderType, posViewMode, tablesViewMode, changeDevice } = useSettings((state) => state);
  return (
    <>
      {isFood && (
        <Field label={t('default_order_type')}>
          <Segments
            items={[
              { key: 'DINE_IN', label: t('dine_in') },
              { key: 'PICKUP', label: t('pickup') },
            ]}
            value={defaultOrderType}
            onChange={(type) => changeDevice({ defaultOrderType: type })}
          />
        </Field>
      )}
      <Field label={t('view_mode')} hint={!ownsShop && t('view_owner_only')}>
        {ownsShop && (
          <Segments
            items={[
              { key: 'grid', label: t('view_grid') },
              { key: 'squares', label: t('view_squares') },
            ]}
            value={posViewMode}
            onChange={(view) => changeDevice({ posViewMode: view })}
          />
        )}
      </Field>
      <Field label={t('tables_default_view')} hint={t('tables_default_view_hint')}>
        <Segments
          items={[
            { key: 'grid', label: t('tables_default_grid') },
            { key: 'layout', label: t('tables_default_layout') },
          ]}
          value={tablesViewMode}
          onChange={(view) => changeDevice({ tablesViewMode: view })}
        />
      </Field>
    </>
  );
}
