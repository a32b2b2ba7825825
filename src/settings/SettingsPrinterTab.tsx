/*
 * Stacks the cards for printers, print settings and receipt. They get no props, so each has to
 * find its state by itself.
 */
import { PrinterListCard } from './printers/PrinterListCard.tsx';
import { PrintSettingsCard } from './printing/PrintSettingsCard.tsx';
import { ReceiptCard } from './receipt/ReceiptCard.tsx';
import style from './SettingsPrinterTab.module.css';

/** Everything that the register prints with. */
export function SettingsPrinterTab() {
  return (
    <div className={style.cards}>
      <PrinterListCard />
      <PrintSettingsCard />
      <ReceiptCard />
    </div>
  );
}
