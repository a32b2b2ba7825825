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
  /** Where there is nothing to cancel any more. */
  cancelLabel?: string | undefined;
  /** Stands between the two. */
  children?: ReactNode;
}

/** The footer of a form in a dialog: away from it, or on. */
export function FormButtons({ label, disabled, busy, onConfirm, onCancel, cancelLabel, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <>
      <Button main onPress={onCancel}>
        {cancelLabel ?? t('cancel')}
      </Button>
      {children}
      <Button kind="primary" main busy={busy} disabled={disabled} onPress={onConfirm}>
        {label}
      </Button>
    </>
  );
}
