import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { getLabelPrinterAddress } from '../../printing/labelPrinter.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { tellPrintFailure } from '../../printing/printerTrouble.ts';
import type { StockItem } from '../stock/stockItem.ts';
import { buildProductLabel, type ProductLabel } from './productLabel.ts';

const MOST = 10;

interface LabelState {
  /** Whose labels are printed; null while the dialog is closed. */
  item: StockItem | null;
  count: number;
  busy: boolean;
}

/** A price of 0 prints none: it does not fall back to the other one. */
export function labelOf({ name, ean, priceCents, basePriceCents }: StockItem): ProductLabel {
  const cents = priceCents ?? basePriceCents ?? 0;
  return { name, ...(ean && { ean }), ...(cents > 0 && { price: cents / 100 }) };
}

export type LabelVisit = ReturnType<typeof createLabelVisit>;

/** Labels for one product at a time. */
export function createLabelVisit() {
  const store = createStore<LabelState>(() => ({ item: null, count: 1, busy: false }));
  const { getState, setState } = store;

  async function sendLabels(item: StockItem, count: number): Promise<void> {
    const { t } = useLanguageStore.getState();
    const address = (await getLabelPrinterAddress()).trim();
    if (!address) return showAlert(t('label_printer_title'), t('label_no_printer'));
    const job = Array<string>(count)
      .fill(buildProductLabel(labelOf(item)))
      .join('\n');
    const printer = { id: 'label-printer', type: 'network', name: 'Label', address } as const;
    try {
      await PrinterManager.printRaw(printer, new TextEncoder().encode(job));
      // Somebody may have opened it for another product meanwhile.
      if (getState().item === item) setState({ item: null });
      showToast(t('label_sent'));
    } catch (error) {
      tellPrintFailure(error);
    }
  }

  return {
    store,
    open: (item: StockItem) => setState({ item: { ...item }, count: 1 }),
    close: () => setState({ item: null }),
    less: () => setState(({ count }) => ({ count: Math.max(1, count - 1) })),
    more: () => setState(({ count }) => ({ count: Math.min(MOST, count + 1) })),
    type: (count: number) => setState({ count: Math.min(MOST, Math.max(1, count)) }),
    printLabels: async () => {
      const { item, count, busy } = getState();
      if (!item || busy) return;
      setState({ busy: true });
      await sendLabels(item, count);
      setState({ busy: false });
    },
  };
}
