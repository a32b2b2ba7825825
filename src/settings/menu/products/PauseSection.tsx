import { Clock } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { Section } from '../EntryEditor.tsx';
import type { EntryHost } from '../entryWork.ts';
import { isTempDisabled, type OwnerProduct } from '../ownerMenu.ts';
import style from './PauseSection.module.css';
import { type createProductEditor, DISABLE_DURATIONS } from './productEditor.ts';

interface Props {
  product: OwnerProduct;
  editor: ReturnType<typeof createProductEditor>;
  host: EntryHost;
}

/** Takes a product that has run out off the menu for a while, and puts it back. */
export function PauseSection({ product, editor, host }: Props) {
  const t = useLanguageStore((state) => state.t);
  const busy = useStore(editor.work, (work) => work.busy);
  const { disabledUntil } = product;
  return (
    <Section title={t('menu_manager_section_availability')}>
      {isTempDisabled(product) ? (
        <div className={style.paused}>
          <Clock />
          <span>
            {disabledUntil
              ? t('menu_manager_disabled_until', { until: new Date(disabledUntil).toLocaleString('de-CH') })
              : t('menu_manager_disabled_unlimited')}
          </span>
          <Button disabled={busy} onPress={() => void editor.handleEnable(product, host)}>
            {t('menu_manager_enable_now')}
          </Button>
        </div>
      ) : (
        <div className={style.pause}>
          <span>{t('menu_manager_disable_hint')}</span>
          {DISABLE_DURATIONS.map(({ duration, labelKey }) => (
            <Button
              key={duration}
              label={`${t('menu_manager_disable_hint')} ${t(labelKey)}`}
              disabled={busy}
              onPress={() => void editor.handleDisable(product, duration, host)}
            >
              {t(labelKey)}
            </Button>
          ))}
        </div>
      )}
    </Section>
  );
}
