import type { PrinterConfig } from '../../printing/printerStore.ts';

const typeWords: Readonly<Record<string, string>> = { sunmi: 'Sunmi', network: 'LAN', bluetooth: 'Bluetooth' };

/** Who made a printer, else how it is connected, and where it is found. */
export const printerPlace = ({ type, vendor, address }: PrinterConfig): string =>
  [vendor || (typeWords[type] ?? 'USB'), address].filter(Boolean).join(' · ');
