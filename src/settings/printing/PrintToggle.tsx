import { useLanguageStore } from '../../i18n/languageStore.ts';
import { channelWarns } from '../../printing/kitchen/kitchenPrinters.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { Switch } from '../../ui/fields/Switch.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { useSettings } from '../settingsStore.ts';
import type { PrintSwitchName } from './printSettings.ts';

interface Props {
  name: PrintSwitchName;
  /** Its text; that of the hint is the same and "_hint". */
  textKey: string;
  /** Stands after the hint. */
  note?: string;
}

export function PrintToggle({ name, textKey, note = '' }: Props) {
  const t = useLanguageStore((state) => state.t);
  const checked = useSettings(({ printSwitches }) => printSwitches[name]);
  const change = useSettings(({ changePrintSwitch }) => changePrintSwitch);
  return (
    <Switch
      label={t(textKey)}
      hint={`${t(`${textKey}_hint`)} ${note}`.trim()}
      checked={checked}
      onChange={(on) => change(name, on)}
    />
  );
}

/** For the kitchen bons of orders that come in by themselves. */
export function ChannelToggle({ name }: { name: 'kiosk' | 'quindle' | 'online' }) {
  const t = useLanguageStore((state) => state.t);
  const isOn = useSettings(({ printSwitches }) => printSwitches[name]);
  const warns = usePrinterStore(({ printers }) => channelWarns(isOn, printers));
  return (
    <>
      <PrintToggle name={name} textKey={`auto_print_${name}`} />
      {warns && <Notice tone="danger" text={t('auto_print_no_kitchen_printer')} />}
    </>
  );
}
