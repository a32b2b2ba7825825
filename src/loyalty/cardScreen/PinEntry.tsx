import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { PadEntry } from '../../ui/fields/PadEntry.tsx';
import { PadField } from '../../ui/fields/PadField.tsx';

interface Props {
  pin: string;
  onChange: (pin: string) => void;
  /** Something else in the dialog takes an amount. */
  withAmount?: boolean;
  label: string;
  /** It cannot be undone. */
  danger?: boolean;
  busy: boolean;
  autoFocus?: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

const LONGEST_PIN = 6;

/** Whoever is signed in answers for it with the own PIN. */
export function PinEntry({
  pin,
  onChange,
  withAmount,
  label,
  danger,
  busy,
  autoFocus = true,
  onCancel,
  onConfirm,
}: Props) {
  const t = useLanguageStore((state) => state.t);
  const name = useAuthStore(({ user }) => user?.name ?? '');
  return (
    <PadEntry
      keys={withAmount ? 'decimal' : 'numeric'}
      field={
        <Field label={`${t('cc_pin')} (${name})`}>
          <PadField
            kind="numeric"
            value={pin}
            onChange={onChange}
            secret
            maxLength={LONGEST_PIN}
            autoFocus={autoFocus}
            onEnter={onConfirm}
          />
        </Field>
      }
    >
      <Button main disabled={busy} onPress={onCancel}>
        {t('cancel')}
      </Button>
      <Button main kind={danger ? 'danger' : 'primary'} busy={busy} onPress={onConfirm}>
        {label}
      </Button>
    </PadEntry>
  );
}
