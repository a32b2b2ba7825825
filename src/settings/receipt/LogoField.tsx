/*
 * Shows the receipt logo's preview and the buttons that pick, change or remove it; both only edit
 * the store's copy, which goes out with the next save.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { Picture } from '../../ui/Picture.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './ReceiptCard.module.css';

export function LogoField() {
  const t = useLanguageStore((state) => state.t);
  const { receiptSettings, logoPreviewUri, handlePickLogo, removeLogo } = useSettings((state) => state);
  // Asks the record and not the preview: a loaded logo with a data: address has a null
  // logoPreviewUri, yet it can still be changed or removed.
  const hasLogo = Boolean(receiptSettings.logoUrl);
  return (
    <Field label={t('sub_receipt_logo')} hint={t('logo_hint')}>
      <div className={style.logo}>
        {hasLogo && (
          <Picture src={logoPreviewUri} alt={t('sub_receipt_logo')} instead={<span>{t('logo_saved')}</span>} />
        )}
        <Button onPress={() => void handlePickLogo()}>{t(hasLogo ? 'change_logo' : 'upload_logo')}</Button>
        {hasLogo && (
          <Button kind="remove" onPress={removeLogo}>
            {t('remove')}
          </Button>
        )}
      </div>
    </Field>
  );
}
