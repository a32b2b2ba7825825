import { Settings } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Card } from '../../ui/Card.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { useSettings } from '../settingsStore.ts';
import { KitchenGroup } from './KitchenGroup.tsx';
import { PrintGroup } from './PrintGroup.tsx';
import { ChannelToggle, PrintToggle } from './PrintToggle.tsx';

/** What this register prints by itself, by where the order comes from. */
export function PrintSettingsCard() {
  const t = useLanguageStore((state) => state.t);
  const printsTerminalReceipt = useSettings(({ printSwitches }) => printSwitches.eftReceipt);
  const labelPrinterAddress = useSettings((state) => state.labelPrinterAddress);
  const changeLabelPrinter = useSettings((state) => state.changeLabelPrinter);
  const paidReceipt = (
    <PrintToggle name="paidReceipt" textKey="auto_print_receipt" note={t('print_group_shared_receipt_note')} />
  );
  return (
    <Card title={t('sub_printer_settings')} icon={Settings}>
      <div>
        <PrintGroup groupKey="pos" title={t('print_group_pos')}>
          <PrintToggle name="posReceipt" textKey="printer_toggle_pos_receipt" />
          <PrintToggle name="parkReceipt" textKey="park_print_receipt" />
          <PrintToggle name="eftReceipt" textKey="printer_toggle_eft_receipt" />
          {printsTerminalReceipt && <PrintToggle name="merchantCopy" textKey="printer_toggle_eft_merchant_copy" />}
          <PrintToggle name="receiptGroupNames" textKey="print_group_names_receipt" />
          <Field label={t('label_printer_title')} hint={t('label_printer_hint')}>
            <TextInput
              value={labelPrinterAddress}
              placeholder={t('example', { value: '192.168.1.50' })}
              keyboard="decimal"
              onChange={changeLabelPrinter}
            />
          </Field>
        </PrintGroup>
        <PrintGroup groupKey="kiosk" title={t('print_group_kiosk')}>
          <ChannelToggle name="kiosk" />
          {paidReceipt}
        </PrintGroup>
        <PrintGroup groupKey="quindle" title={t('print_group_quindle')}>
          <ChannelToggle name="quindle" />
        </PrintGroup>
        <KitchenGroup />
        <PrintGroup groupKey="online" title={t('print_group_online')}>
          <ChannelToggle name="online" />
          {paidReceipt}
        </PrintGroup>
      </div>
    </Card>
  );
}
