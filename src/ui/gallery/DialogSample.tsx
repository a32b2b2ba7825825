/*
 * Draws one dialog, sheet, alert or toast sample alone on a page, picked by its name. The gallery
 * lists the names and puts each into the address of a frame; the page in that frame hands the name
 * back to the component here, which looks it up and draws the result next to the notices. Dialogs
 * and sheets are drawn directly, whereas alerts and toasts are sent to the notice store from an
 * effect once their sample is mounted. The stacked sample goes further and lets dialogs, alerts
 * and toasts be opened over each other by hand.
 */
import { Plus } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { after, setClock } from '../../platform/clock.ts';
import { showAlert, showToast, useNoticeStore } from '../../platform/notices.ts';
import { Button } from '../Button.tsx';
import { Dialog } from '../dialogs/Dialog.tsx';
import { Notices } from '../dialogs/Notices.tsx';
import { Sheet } from '../dialogs/Sheet.tsx';
import { AmountField } from '../fields/AmountField.tsx';
import { Choice } from '../fields/Choice.tsx';
import { Field } from '../fields/Field.tsx';
import { NumericPad } from '../fields/Keypad.tsx';
import { Segments } from '../fields/Segments.tsx';
import { Select } from '../fields/Select.tsx';
import { Stepper } from '../fields/Stepper.tsx';
import { TextInput } from '../fields/TextInput.tsx';
import style from './Gallery.module.css';

const nothing = () => {};

/**
 * Holds functions and not elements, so that just the chosen sample is created. A key serves as
 * heading, frame title and part of an address; it is put there unescaped, so it must not contain
 * characters such as & or # that would cut the name short.
 */
const samples: Record<string, () => ReactNode> = {
  'Dialog form': () => <FormSample />,
  'Dialog with a number to type': () => <FormSample typing />,
  'Dialog wide': () => <WideSample />,
  'Dialog payment': () => <PaymentSample />,
  'Alert destructive': () => (
    <Opener
      open={() =>
        showAlert('Leeren', 'Warenkorb wirklich leeren?', [
          { label: 'Abbrechen', kind: 'cancel' },
          { label: 'Bestätigen', kind: 'destructive' },
        ])
      }
    />
  ),
  'Alert stacked': () => (
    <Opener
      open={() =>
        showAlert('Kasse sperren?', 'Die Kasse wird gesperrt. Ein Mitarbeiter meldet sich mit seiner PIN wieder an.', [
          { label: 'Abbrechen', kind: 'cancel' },
          { label: 'Kasse sperren / Mitarbeiterwechsel' },
        ])
      }
    />
  ),
  Sheet: () => (
    <Sheet label="Aktionen" onClose={nothing}>
      <Button onPress={nothing}>Manuelle Eingabe</Button>
      <Button onPress={nothing}>Rabatt</Button>
      <Button kind="remove" wide onPress={nothing}>
        LÖSCHEN
      </Button>
      <Button onPress={nothing}>Trinkgeld</Button>
      <Button onPress={nothing}>Mehrfachkarte verkaufen</Button>
      <Button wide onPress={nothing}>
        Schublade öffnen
      </Button>
    </Sheet>
  ),
  'Dialogs over dialogs': () => <StackSample />,
  'Toasts over a dialog': () => (
    <>
      <FormSample />
      <ToastSample />
    </>
  ),
};

/**
 * Object.keys keeps the order in which these names are written, so the frames in the gallery
 * follow the table above.
 */
export const dialogNames = Object.keys(samples);

export function DialogSample({ name }: { name: string }) {
  // The name comes from the address and may match nothing, for instance after a sample was
  // renamed. The optional call then yields undefined, which React draws as nothing, and the
  // notices are left alone on the page.
  return (
    <>
      {samples[name]?.()}
      <Notices />
    </>
  );
}

function Opener({ open }: { open: () => void }) {
  // Opening changes a store outside this component, which must not happen while rendering, hence
  // the effect. It runs again whenever it gets another function: a parent that renders again with
  // a new inline one would open the alert a second time.
  useEffect(open, [open]);
  return null;
}

function ToastSample() {
  useEffect(() => {
    // Has to come before the first toast, so that a timer started for it already uses this clock.
    // Its "after" never runs what it is given and returns a cancel function that does nothing. The
    // clock is replaced for the whole page, which is bearable because each sample has a frame of
    // its own.
    setClock({ now: Date.now, random: Math.random, after: () => () => {} }); // they stay
    showToast('Buchung gesendet');
    showToast('Kundenpreise nicht geladen – es gelten Listenpreise', { long: true });
  }, []);
  return null;
}

/** Waits until an alert has been drawn. */
function afterNextAlert(run: () => void): void {
  // Listens to the store and ignores changes that leave no alert open. It stops listening before
  // it starts the wait, so one call leads to one run, however many alerts follow.
  const stop = useNoticeStore.subscribe(({ alerts }) => {
    if (!alerts.length) return;
    stop();
    // The store knows of the alert before it is on the screen; the wait gives it time to be drawn,
    // so that what runs next really opens later.
    after(100, run);
  });
}

/** Dialogs, an alert and a toast that open on top of each other, in any order. */
function StackSample() {
  // The number of the topmost open dialog; 0 means that none is open. Closing a dialog sets it to
  // the level below, so closing the second of three takes the third along.
  const [depth, setDepth] = useState(1);
  // Numbers the long toasts, so that several of them can be told apart and their order can be
  // seen.
  const [told, setTold] = useState(1);
  const tellMore = () => {
    setTold(told + 1);
    showToast(`${told}. Neuigkeit, die länger zu lesen ist`, { long: true });
  };
  const ask = () => showAlert('Betrag belastet', 'Diese Frage braucht eine Antwort.', [{ label: 'Verstanden' }], false);
  // Calls itself to nest each dialog inside the one below it. With a depth of 2 it draws levels 1
  // and 2, and the call for level 3 returns false, which React draws as nothing and which ends the
  // recursion. The buttons set an absolute depth: pressed in dialog 1 while three are open, "Noch
  // ein Dialog" would leave two.
  const dialogFrom = (level: number): ReactNode =>
    level <= depth && (
      <Dialog title={`Dialog ${level}`} onClose={() => setDepth(level - 1)}>
        <Button onPress={() => setDepth(level + 1)}>Noch ein Dialog</Button>
        <Button onPress={ask}>Frage</Button>
        <Button onPress={() => afterNextAlert(() => setDepth(level + 1))}>Nach der Frage noch ein Dialog</Button>
        <Button onPress={tellMore}>Langer Hinweis</Button>
        <Button
          onPress={() =>
            showToast('Dieser Hinweis liegt über dem Kreuz, mit dem der Dialog schliesst, und lässt jeden Tipp durch')
          }
        >
          Hinweis
        </Button>
        <Select value="a" options={[{ key: 'a', label: 'Theke' }]} onChange={nothing} label="Drucker" />
        {dialogFrom(level + 1)}
      </Dialog>
    );
  return dialogFrom(1);
}

/**
 * Used with and without typing: the flag puts the focus into the amount on opening. Both fields
 * keep what was typed as text, so a half-written number such as "18." isn't changed under the
 * cursor.
 */
function FormSample({ typing = false }) {
  const [amount, setAmount] = useState('18.50');
  const [text, setText] = useState('');
  return (
    <Dialog
      title="Manuelle Eingabe"
      onClose={nothing}
      footer={
        <>
          <Button main onPress={nothing}>
            Abbrechen
          </Button>
          <Button kind="primary" main onPress={nothing}>
            Hinzufügen & Kassieren
          </Button>
        </>
      }
    >
      <Field label="Betrag (CHF)">
        <TextInput value={amount} onChange={setAmount} keyboard="decimal" large autoFocus={typing} />
      </Field>
      <Field label="Beschreibung">
        <TextInput value={text} onChange={setText} placeholder="z.B. Dienstleistung, Sonstiges..." />
      </Field>
      <Field label="MwSt.-Klasse">
        <div className={style.two}>
          <Choice label="Normalsatz (8.1%)" mark="radio" chosen onPress={nothing} />
          <Choice label="Reduziert (2.6%)" mark="radio" chosen={false} onPress={nothing} />
        </div>
      </Field>
    </Dialog>
  );
}

/**
 * Without state: the quantity, the course and the one checked choice are constants, so presses
 * change none of them.
 */
function WideSample() {
  return (
    <Dialog
      title="Cappuccino"
      subtitle="Doppelter Espresso mit Milchschaum"
      size="wide"
      actions={<Button onPress={nothing}>Preis ändern</Button>}
      onClose={nothing}
      footer={
        <>
          <Stepper name="Buttergipfel" value={2} large onLess={nothing} onMore={nothing} onType={nothing} />
          <Button kind="primary" main onPress={nothing}>
            Hinzufügen — CHF 11.80
          </Button>
        </>
      }
    >
      <Segments
        items={[
          { key: '1', label: '1. Gang' },
          { key: '2', label: '2. Gang' },
          { key: '3', label: '3. Gang' },
        ]}
        value="1"
        onChange={nothing}
      />
      <div className={style.three}>
        {['Klein', 'Normal', 'Gross', 'Vollmilch', 'Hafermilch', 'Laktosefrei', 'Kakao', 'Zimt', 'Vanille'].map(
          (one) => (
            <Choice key={one} label={one} price="+CHF 0.50" mark="check" chosen={one === 'Kakao'} onPress={nothing} />
          ),
        )}
      </div>
    </Dialog>
  );
}

function PaymentSample() {
  // Links the two halves on the right: the pad reports the new text and the amount field shows it.
  // It is text in francs, whereas the exact sum is given in whole cents, 3730 for 37.30.
  const [given, setGiven] = useState('50.00');
  return (
    <Dialog title="Kassieren" size="payment" onClose={nothing}>
      <div className={style.payment}>
        <div className={style.three}>
          <Choice label="Bargeld" chosen onPress={nothing} />
          <Choice label="Karte" chosen={false} onPress={nothing} />
          <Choice label="TWINT" chosen={false} onPress={nothing} />
        </div>
        <Button icon={Plus} onPress={nothing}>
          Gutschein scannen
        </Button>
        <Button kind="primary" main onPress={nothing}>
          Bargeld - Abschliessen
        </Button>
      </div>
      <div className={style.payment}>
        <AmountField value={given} />
        <NumericPad value={given} onChange={setGiven} quickAmounts={[10, 20, 50, 100]} exactCents={3730} />
      </div>
    </Dialog>
  );
}
