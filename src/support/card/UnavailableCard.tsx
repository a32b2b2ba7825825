/*
 * Shows a message in place of a call. It needs no conversation around it, so the error boundary
 * and a card without a voice kit can both use it.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { CardHeader } from './CardHeader.tsx';
import style from './SupportCall.module.css';

interface Props {
  /** Says why nobody can be called. */
  textKey: string;
  onClose: () => void;
}

export function UnavailableCard({ textKey, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <section className={style.card} aria-label={t('tuvo_call_title')}>
      <CardHeader onClose={onClose} />
      <p className={style.unavailable} role="status">
        {t(textKey)}
      </p>
    </section>
  );
}
