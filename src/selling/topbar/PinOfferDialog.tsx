import { useRef, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showToast } from '../../platform/notices.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { PIN_LENGTH, pinDigits } from '../../session/login/pin.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';

/** Offers a PIN before the register locks. The answer, whichever, lets it lock. */
export function PinOfferDialog({ onAnswered }: { onAnswered: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const [pin, setPin] = useState('');
  const [repeated, setRepeated] = useState('');
  const [error, setError] = useState('');
  const [saving, setSaving] = useState(false);
  const repeatedInput = useRef<HTMLInputElement>(null);
  const isComplete = pin.length === PIN_LENGTH && repeated.length === PIN_LENGTH;

  const field = (set: (digits: string) => void) => (text: string) => {
    set(pinDigits(text));
    setError('');
  };

  async function save() {
    if (saving || !isComplete) return;
    if (pin !== repeated) return setError(t('pin_offer_mismatch'));
    setSaving(true);
    const result = await useAuthStore.getState().setupPin(pin);
    setSaving(false);
    if (!result.success) return setError(result.error || t('error'));
    showToast(t('pin_offer_saved'));
    onAnswered();
  }

  return (
    <Dialog
      title={t('pin_offer_title')}
      subtitle={t('pin_offer_msg')}
      onClose={saving ? undefined : onAnswered}
      footer={
        <>
          <Button main disabled={saving} onPress={onAnswered}>
            {t('pin_offer_later')}
          </Button>
          <Button kind="primary" main busy={saving} disabled={!isComplete} onPress={save}>
            {t('pin_offer_set')}
          </Button>
        </>
      }
    >
      <Field label={t('pin_offer_enter')}>
        <TextInput
          value={pin}
          onChange={field(setPin)}
          keyboard="numeric"
          secret
          autoFocus
          onEnter={() => repeatedInput.current?.focus()}
        />
      </Field>
      <Field label={t('pin_offer_repeat')} error={error}>
        <TextInput
          ref={repeatedInput}
          value={repeated}
          onChange={field(setRepeated)}
          keyboard="numeric"
          secret
          onEnter={save}
        />
      </Field>
    </Dialog>
  );
}
