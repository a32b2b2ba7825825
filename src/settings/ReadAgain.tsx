/*
 * Tells that reading has failed and offers a button that runs the function handed in, so the
 * caller decides what is read again. The status role lets screen readers announce it.
 */
import { RefreshCw } from 'lucide-react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { WorkButton } from '../ui/WorkButton.tsx';
import style from './ReadAgain.module.css';

/** Why switches cannot be used: nobody knows how they stand. */
export function ReadAgain({ read }: { read: () => Promise<void> }) {
  const t = useLanguageStore((state) => state.t);
  return (
    <div className={style.unread} role="status">
      <p>{t('menu_manager_load_error')}</p>
      <WorkButton icon={RefreshCw} work={read}>
        {t('menu_manager_retry')}
      </WorkButton>
    </div>
  );
}
