import type { ReactNode } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Button } from '../Button.tsx';

interface Props {
  /** Names the next step. */
  label: string;
  disabled?: boolean;
  busy?: boolean;
  onConfirm: () => void;
  onCancel: () => void;
  /** Stands between the two. */
  children?: ReactNode;
}

/** The footer of a form in a dialog: away from it, or on. */
export function FormButtons({ label, disabled, busy, onConfirm, onCancel, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <>
      <Button main onPress={onCancel}>
        {t('cancel')}
      </Button>
      {children}
      <Button kind="primary" main busy={busy} disabled={disabled} onPress={onConfirm}>
        {label}
      </Button>
    </>
  );
}
