/*
 * Shows the controls that are pressed or chosen, each in several states, for the gallery. Samples
 * that need to react keep their value in the state of the one component here and hand the setter
 * to the control; the rest get a fixed look and a handler that does nothing. Controls that share a
 * value move together, so a press on one shows at once how its siblings draw the same choice.
 * Nothing is stored outside the component, and mounting it again brings back the first values.
 */
import { Clock, Printer, Search, X } from 'lucide-react';
import { Fragment, useState } from 'react';
import { Button } from '../Button.tsx';
import { FittedText } from '../FittedText.tsx';
import { Chips } from '../fields/Chips.tsx';
import { Choice } from '../fields/Choice.tsx';
import { Segments } from '../fields/Segments.tsx';
import { Stepper } from '../fields/Stepper.tsx';
import { Switch } from '../fields/Switch.tsx';
import { IconButton } from '../IconButton.tsx';
import { ScreenHead } from '../ScreenHead.tsx';
import { Tabs } from '../Tabs.tsx';
import style from './Gallery.module.css';
import { Sample } from './Sample.tsx';

/**
 * Stands in where a control wants a handler but the sample has no state to change.
 */
const nothing = () => {};

/**
 * Drawn twice: first each kind at rest, busy and disabled, which makes 15 buttons, then each once
 * more as a main button. The kind is also the React key, so none may occur twice. Without "as
 * const" it would widen to string and no longer say which kinds there are.
 */
const buttons = [
  { kind: 'primary', text: 'Kassieren' },
  { kind: 'secondary', text: 'Abbrechen' },
  { kind: 'quiet', text: 'Zurück' },
  { kind: 'remove', text: 'Löschen' },
  { kind: 'danger', text: 'Entfernen' },
] as const;

/**
 * The same items feed the tabs, chips and segments, which report a key and not a label. Keys have
 * to differ from each other.
 */
const periods = [
  { key: 'today', label: 'Heute' },
  { key: 'week', label: '7 Tage' },
  { key: 'month', label: '30 Tage' },
];

/** What is pressed and chosen. */
export function ActingBlocks() {
  // Shared by both rows of tabs, the chips and the segments: choosing "7 Tage" in one sets "week"
  // for the others too. The first value has to be a key from the periods, or no item would match
  // it.
  const [period, setPeriod] = useState('today');
  // Holds the label itself, as these choices have no keys. One string is enough for radio marks,
  // since choosing another replaces it.
  const [size, setSize] = useState('Normal');
  // A list, because several check marks can be set at once; an empty one means that none is set.
  const [toppings, setToppings] = useState(['Kakao']);
  // The two switches start on and off, so that both positions can be seen without a press. The
  // third switch in that sample is fixed.
  const [sound, setSound] = useState(true);
  const [vibration, setVibration] = useState(false);
  const [pieces, setPieces] = useState(2);
  // Takes a topping out if it is there and appends it otherwise: from Kakao alone, Zimt gives
  // Kakao and Zimt, and Kakao pressed next leaves Zimt. Both ways build a new array, which React
  // needs to notice the change; altering the old one in place would draw nothing new.
  const toggle = (topping: string) =>
    setToppings(toppings.includes(topping) ? toppings.filter((one) => one !== topping) : [...toppings, topping]);
  // Spread into a normal and a large stepper, which therefore show the same number. The less and
  // more handlers count from the value of the current render, while a typed number replaces it as
  // it is.
  const stepper = {
    name: 'Buttergipfel',
    value: pieces,
    onLess: () => setPieces(pieces - 1),
    onMore: () => setPieces(pieces + 1),
    onType: setPieces,
  };
  return (
    <>
      <Sample name="Button: rest, busy, disabled; main; wide with icon">
        <div className={style.states}>
          {buttons.map(({ kind, text }) => (
            <Fragment key={kind}>
              <Button kind={kind} onPress={nothing}>
                {text}
              </Button>
              <Button kind={kind} busy onPress={nothing}>
                {text}
              </Button>
              <Button kind={kind} disabled onPress={nothing}>
                {text}
              </Button>
            </Fragment>
          ))}
        </div>
        <div className={style.line}>
          {buttons.map(({ kind, text }) => (
            <Button key={kind} kind={kind} main onPress={nothing}>
              {text}
            </Button>
          ))}
        </div>
        <Button kind="primary" main wide icon={Printer} onPress={nothing}>
          Bon drucken
        </Button>
      </Sample>
      <Sample name="Button: stacked, its name as FittedText">
        <div className={style.keys}>
          {['Drucken', 'Bon drucken', 'Bestellticket', 'Ticket commande'].map((text) => (
            <Button key={text} stacked icon={Printer} onPress={nothing}>
              <FittedText text={text} room={60 / 12} />
            </Button>
          ))}
        </div>
      </Sample>
      <Sample name="IconButton: rest, quiet, disabled; Stepper">
        <div className={style.line}>
          <IconButton icon={Search} label="Suchen" onPress={nothing} />
          <IconButton icon={X} label="Schliessen" quiet onPress={nothing} />
          <IconButton icon={Clock} label="Verlauf" disabled onPress={nothing} />
          <Stepper {...stepper} />
          <Stepper {...stepper} large />
        </div>
      </Sample>
      <Sample name="ScreenHead">
        <ScreenHead
          title="Belege"
          count={12}
          tools={<IconButton icon={Printer} label="Liste drucken" onPress={nothing} />}
        >
          <Tabs items={periods} value={period} onChange={setPeriod} />
        </ScreenHead>
      </Sample>
      <Sample name="Tabs, Chips, Segments">
        <Tabs items={periods} value={period} onChange={setPeriod} />
        <Chips items={periods} value={period} onChange={setPeriod} />
        <Segments items={periods} value={period} onChange={setPeriod} />
      </Sample>
      <Sample name="Choice: none, radio, check, disabled">
        <div className={style.three}>
          {['Bargeld', 'Karte', 'TWINT'].map((type, index) => (
            <Choice key={type} label={type} chosen={index === 0} disabled={index === 2} onPress={nothing} />
          ))}
          {['Klein', 'Normal', 'Gross'].map((one) => (
            <Choice
              key={one}
              label={one}
              price="CHF 5.40"
              mark="radio"
              chosen={size === one}
              onPress={() => setSize(one)}
            />
          ))}
          {['Kakao', 'Zimt', 'Vanille'].map((one, index) => (
            <Choice
              key={one}
              label={one}
              price={index === 0 ? 'inkl.' : undefined}
              mark="check"
              chosen={toppings.includes(one)}
              disabled={index === 2}
              onPress={() => toggle(one)}
            />
          ))}
        </div>
      </Sample>
      <Sample name="Switch">
        <Switch label="Ton aktiviert" checked={sound} onChange={setSound} />
        <Switch label="Vibration" hint="Bei jeder neuen Bestellung" checked={vibration} onChange={setVibration} />
        <Switch
          label="Kundendisplay"
          hint="Kein zweiter Bildschirm gefunden"
          checked={false}
          disabled
          onChange={nothing}
        />
      </Sample>
    </>
  );
}
