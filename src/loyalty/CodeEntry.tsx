import { type ReactNode, useEffect, useRef } from 'react';
import { extractScannedCode } from '../shop/products/scannedCodes.ts';
import { Button } from '../ui/Button.tsx';
import { Field } from '../ui/fields/Field.tsx';
import { TextInput } from '../ui/fields/TextInput.tsx';
import { Notice } from '../ui/Notice.tsx';
import style from './CodeEntry.module.css';

/** A scanner may type a code inside a longer text, and a hand in small letters. */
const codeIn = (text: string): string => extractScannedCode(text).toUpperCase().replace(/\s/g, '');

interface Props {
  label: string;
  placeholder: string;
  code: string;
  onChange: (code: string) => void;
  /** Names the button. */
  action: string;
  busy: boolean;
  onEnter: () => void;
  error: string | null;
  children?: ReactNode;
}

/** Asks for the code of a voucher or a card, typed or scanned. What went wrong stands below. */
export function CodeEntry({ label, placeholder, code, onChange, action, busy, onEnter, error, children }: Props) {
  const input = useRef<HTMLInputElement>(null);
  // The next scan replaces a code that was refused.
  useEffect(() => {
    if (!error) return;
    input.current?.focus();
    input.current?.select();
  }, [error]);
  return (
    <>
      <Field label={label}>
        <div className={style.ask}>
          <TextInput
            ref={input}
            value={code}
            onChange={(text) => onChange(codeIn(text))}
            placeholder={placeholder}
            capitals
            codes
            awaitsKeys
            autoFocus
            large
            onEnter={onEnter}
          />
          <Button kind="primary" busy={busy} disabled={!code} onPress={onEnter}>
            {action}
          </Button>
        </div>
      </Field>
      {error && (
        <div role="alert">
          <Notice tone="danger" text={error} />
        </div>
      )}
      {children}
    </>
  );
}
