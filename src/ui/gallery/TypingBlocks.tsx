/*
 * Shows the fields and pads for typing, with their hints, errors, icons and locked states. Values
 * live in the component as text and go back into the controls that changed them, and several
 * controls share one value on purpose, so typing in one can be watched in another. What the pads
 * report passes through the same setters as the text fields.
 */
import { Search } from 'lucide-react';
import { useState } from 'react';
import { AmountField } from '../fields/AmountField.tsx';
import { Field } from '../fields/Field.tsx';
import { NumericPad } from '../fields/Keypad.tsx';
import { PinDots } from '../fields/PinDots.tsx';
import { Select } from '../fields/Select.tsx';
import { Switch } from '../fields/Switch.tsx';
import { TextInput } from '../fields/TextInput.tsx';
import style from './Gallery.module.css';
import { Sample } from './Sample.tsx';

/** What is typed into. */
export function TypingBlocks() {
  // Shared by the description, search, note and seller fields, which therefore repeat each other.
  // The locked field has a fixed value instead.
  const [text, setText] = useState('');
  const [password, setPassword] = useState('geheim-123');
  // A day that February doesn't have, to go with the error beneath. That message is fixed and
  // stays whatever is typed.
  const [date, setDate] = useState('31.02.2026');
  const [printer, setPrinter] = useState('counter');
  // One amount for the large text field, the amount field and the first pad.
  const [amount, setAmount] = useState('50.00');
  // The code pad's handler cuts the text to four digits: a fifth one turns 1234 into 12345 and
  // back into 1234. The dots get just the length, two at the start.
  const [pin, setPin] = useState('12');
  // Locks both pads at once; the displays beside them keep their values.
  const [padsDisabled, setPadsDisabled] = useState(false);
  return (
    <>
      <Sample name="Field, TextInput, Select">
        <div className={style.two}>
          <Field label="Beschreibung" hint="Steht auf dem Bon">
            <TextInput value={text} onChange={setText} placeholder="z.B. Dienstleistung, Sonstiges..." />
          </Field>
          <Field label="Passwort" required>
            <TextInput value={password} onChange={setPassword} secret />
          </Field>
          <Field label="Von" error="Ungültiges Datum — Format TT.MM.JJJJ">
            <TextInput value={date} onChange={setDate} keyboard="date" />
          </Field>
          <Field label="Drucker">
            <Select
              value={printer}
              onChange={setPrinter}
              options={[
                { key: 'counter', label: 'Theke' },
                { key: 'kitchen', label: 'Küche' },
                { key: 'bakery', label: 'Backstube' },
              ]}
            />
          </Field>
          <TextInput value={text} onChange={setText} icon={Search} label="Suchen" placeholder="Suchen..." />
          <TextInput value="Nicht änderbar" onChange={setText} label="Gesperrt" disabled />
          <Field label="Betrag (CHF)">
            <TextInput value={amount} onChange={setAmount} keyboard="decimal" large />
          </Field>
          <Field label="Notiz">
            <TextInput value={text} onChange={setText} lines={2} placeholder="Notiz hinzufügen..." />
          </Field>
          <Field label="Verkäufer" inside required>
            <TextInput value={text} onChange={setText} />
          </Field>
        </div>
      </Sample>
      <Sample name="AmountField and Keypad; PinDots and Keypad for codes">
        <div className={style.pads}>
          <AmountField value={amount} currency="CHF" />
          <PinDots filled={pin.length} />
          <NumericPad
            value={amount}
            onChange={setAmount}
            quickAmounts={[20, 50]}
            exactCents={3730}
            disabled={padsDisabled}
          />
          <NumericPad value={pin} onChange={(next) => setPin(next.slice(0, 4))} integerOnly disabled={padsDisabled} />
        </div>
        <Switch label="Tasten gesperrt" checked={padsDisabled} onChange={setPadsDisabled} />
      </Sample>
    </>
  );
}
