import clsx from 'clsx';
import { createContext, type ReactNode, useContext, useId } from 'react';
import { ErrorText } from '../ErrorText.tsx';
import style from './Field.module.css';

interface Props {
  label: string;
  hint?: ReactNode;
  error?: string | undefined;
  required?: boolean;
  /** The label stands small within the frame of its input, so that many fields fit on a low screen. */
  inside?: boolean;
  /** An input, or a group of choices. */
  children: ReactNode;
}

const FieldContext = createContext<{ id: string; labelledBy: string; describedBy: string; invalid: boolean } | null>(
  null,
);

/** What an input inside a field needs to be found by the field's label; one of several there has a label of its own. */
export function useFieldInput(label?: string) {
  const field = useContext(FieldContext);
  return {
    id: label ? undefined : field?.id,
    'aria-label': label,
    'aria-describedby': field?.describedBy,
    'aria-invalid': field?.invalid || undefined,
  };
}

/** The same for a group of buttons inside a field. */
export function useFieldGroup() {
  const field = useContext(FieldContext);
  return field && { 'aria-labelledby': field.labelledBy, 'aria-describedby': field.describedBy };
}

export function Field({ label, hint, error, required, inside, children }: Props) {
  const id = useId();
  const labelledBy = `${id}-label`;
  const describedBy = `${id}-text`;
  return (
    <div className={clsx(style.field, inside && style.inside)}>
      <label htmlFor={id} id={labelledBy} className={style.label}>
        {label}
        {required && ' *'}
      </label>
      <FieldContext value={{ id, labelledBy, describedBy, invalid: Boolean(error) }}>{children}</FieldContext>
      <div id={describedBy}>{error ? <ErrorText text={error} /> : hint && <p className={style.hint}>{hint}</p>}</div>
    </div>
  );
}
