/*
 * Binds one text input to one entry of the terminals in the settings store. The name picks both
 * the value read and the entry written, and typing goes to the store at once, while the device
 * keeps its old value until a save.
 */
import type { ComponentProps } from 'react';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { useSettings } from '../settingsStore.ts';
import type { TerminalFields } from './terminalCopy.ts';

interface Props extends Pick<ComponentProps<typeof TextInput>, 'keyboard' | 'secret' | 'placeholder'> {
  label: string;
  name: keyof TerminalFields;
}

/** One value of a card terminal. */
export function TerminalField({ label, name, ...input }: Props) {
  const value = useSettings(({ terminals }) => terminals[name]);
  const editTerminals = useSettings((state) => state.editTerminals);
  return (
    <Field label={label}>
      <TextInput {...input} value={value} onChange={(text) => editTerminals({ [name]: text })} />
    </Field>
  );
}
