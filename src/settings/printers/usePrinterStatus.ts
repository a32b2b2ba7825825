import { useEffect } from 'react';
import { every } from '../../platform/clock.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { type PrinterConfig, type PrinterStatus, usePrinterStore } from '../../printing/printerStore.ts';

const PERIOD_MS = 30000;

/** What decides whether a printer answers. */
const placeOf = ({ id, address, type }: PrinterConfig): string => [id, address, type].join(':');

async function probe(printer: PrinterConfig): Promise<void> {
  const answer = async (): Promise<PrinterStatus> => {
    // Asking a Bluetooth printer would disturb its jobs.
    if (printer.type === 'bluetooth') return 'unknown';
    return (await PrinterManager.quickProbe(printer).catch(() => false)) ? 'online' : 'offline';
  };
  usePrinterStore.getState().setStatus(printer.id, await answer());
}

/** Keeps the state of every printer current while the screen is open. */
export function usePrinterStatus(): void {
  const places = usePrinterStore(({ printers }) => printers.map(placeOf).join('|'));
  useEffect(() => {
    if (!places) return undefined;
    const probeAll = () => {
      for (const printer of usePrinterStore.getState().printers) void probe(printer);
    };
    probeAll();
    return every(PERIOD_MS, probeAll);
  }, [places]);
}
