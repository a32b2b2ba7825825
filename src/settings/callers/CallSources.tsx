/*
 * Shows three ways of learning who calls, the router, a telephone adapter and a modem, each drawn
 * by the same Source. State and switch handlers come from the settings store, and the functions
 * from statusLines turn a raw status into a tone and a text. Only the modem's mode is set past the
 * store, directly at its monitor.
 */
import clsx from 'clsx';
import { CircleAlert, CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { SIP_PORT } from '../../contacts/monitors/sipMonitor.ts';
import { setUsbModemMode } from '../../contacts/monitors/usbModemMonitor.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Segments } from '../../ui/fields/Segments.tsx';
import { Switch } from '../../ui/fields/Switch.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { useSettings } from '../settingsStore.ts';
import style from './SettingsCallerTab.module.css';
import { fritzLine, modemLine, type StatusLine, sipLine } from './statusLines.ts';

interface Props {
  title: string;
  isOn: boolean;
  onToggle: (on: boolean) => void;
  line: StatusLine;
  /**
   * Each text is also the React key of its paragraph, so the hints of one source must differ.
   */
  hints: string[];
  /** What is set, below. */
  children: ReactNode;
}

/**
 * The tone picks both the icon and a class of the same name in the stylesheet. An idle source has
 * no icon, only its text.
 */
const icons = { ok: CircleCheck, bad: CircleAlert, idle: undefined };

/** One way of learning who calls: first whether it works, then how it is set up. */
function Source({ title, isOn, onToggle, line: { tone, text }, hints, children }: Props) {
  const Icon = icons[tone];
  return (
    <section className={style.source} aria-label={title}>
      <Switch label={title} checked={isOn} onChange={onToggle} />
      <p className={clsx(style.state, style[tone])} role="status">
        {Icon && <Icon />}
        <span>{text}</span>
      </p>
      {hints.map((hint) => (
        <p key={hint} className={style.hint}>
          {hint}
        </p>
      ))}
      <div className={style.set}>{children}</div>
    </section>
  );
}

/** The router tells of its calls in the shop's own network. */
export function RouterSource() {
  const t = useLanguageStore((state) => state.t);
  // The address can be typed only while the source is off; whoever wants to change it switches off
  // first.
  const { fritzEnabled, fritzStatus, fritzIp, setFritzIp, handleFritzToggle } = useSettings((state) => state);
  return (
    <Source
      title={t('caller_landline_title')}
      isOn={fritzEnabled}
      onToggle={handleFritzToggle}
      line={fritzLine(fritzStatus, t)}
      hints={[t('fritz_desc'), t('fritz_hint')]}
    >
      <TextInput
        value={fritzIp}
        onChange={setFritzIp}
        keyboard="decimal"
        placeholder={t('example', { value: '192.168.1.1' })}
        label={t('caller_landline_title')}
        disabled={fritzEnabled}
      />
    </Source>
  );
}

/** A telephone adapter passes the calls on. */
export function AdapterSource() {
  const t = useLanguageStore((state) => state.t);
  // Nothing is typed here: ownIp and SIP_PORT are shown as the target to enter at the adapter.
  // Until the register's own address is known, dots stand in its place.
  const { sipEnabled, sipStatus, ownIp, handleSipToggle } = useSettings((state) => state);
  return (
    <Source
      title={t('sipmon_title')}
      isOn={sipEnabled}
      onToggle={handleSipToggle}
      line={sipLine(sipStatus, t)}
      hints={[t('sipmon_desc')]}
    >
      <p className={style.target}>
        <span className={style.hint}>{t('sipmon_target')}: </span>
        <b>
          {ownIp || '…'}:{SIP_PORT}
        </b>
      </p>
    </Source>
  );
}

/**
 * Gives the order of the segments. Each name also completes a text key, 'bell' becoming
 * usbmodem_mode_bell, so a new mode needs a text as well.
 */
const MODES = ['auto', 'bell', 'etsi'] as const;

/** A modem at the register listens on the telephone line. */
export function ModemSource() {
  const t = useLanguageStore((state) => state.t);
  const { usbModemEnabled, usbModemState, handleUsbModemToggle } = useSettings((state) => state);
  // The marked segment follows the mode in the modem's state; choosing another calls the monitor
  // and changes nothing here by itself.
  const { status, retrying, mode } = usbModemState;
  const hints = [t('usbmodem_desc')];
  // Goes before the description, and only when the modem is ready and retrying at once. The array
  // is built anew on each render, so the hint does not pile up.
  if (status === 'ready' && retrying) hints.unshift(t('usbmodem_retry_hint'));
  return (
    <Source
      title={t('usbmodem_title')}
      isOn={usbModemEnabled}
      onToggle={handleUsbModemToggle}
      line={modemLine(usbModemState, t)}
      hints={hints}
    >
      <Segments
        items={MODES.map((key) => {
          const label = t(`usbmodem_mode_${key}`);
          // The spoken text puts the name of the setting before the label, which says little when
          // heard alone.
          return { key, label, spoken: `${t('usbmodem_mode')}: ${label}` };
        })}
        value={mode}
        onChange={setUsbModemMode}
      />
    </Source>
  );
}
