import { useLanguageStore } from '../../i18n/languageStore.ts';
import { ask } from '../../platform/ask.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { loadNexiConfig } from '../../terminals/nexi/nexiConfig.ts';
import { startNexiListener } from '../../terminals/nexi/nexiListener.ts';
import type { Slice } from '../slice.ts';
import { tellError } from '../tellError.ts';
import { askNexi, type NexiService } from './nexiAnswers.ts';

/** Looks after the terminal without a sale. It works with what is stored, not with what is typed above it. */
export interface NexiPanel {
  nexiBusy: boolean;
  nexiResult: string;
  /** Address and port of the support computer. */
  nexiSupportHost: string;
  setNexiSupportHost: (address: string) => void;
  runNexiService: (service: NexiService) => Promise<void>;
}

/** Prints what the guest gets; answers what went wrong, if anything did. */
async function printReceipt(receipt: string[]): Promise<string | null> {
  const { t } = useLanguageStore.getState();
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (!printer) return t('nexi_no_receipt_printer');
  try {
    const paper = new PrintoutBuilder().init().align('left');
    for (const line of receipt) paper.line(line);
    await PrinterManager.printRaw(printer, paper.feed(4).cut().toBuffer());
    return null;
  } catch (error) {
    return `${t('error')}: ${messageOf(error)}`;
  }
}

const confirmCloseDay = (): Promise<boolean> => {
  const { t } = useLanguageStore.getState();
  return ask(t('nexi_test_closeday'), t('nexi_closeday_confirm'), [
    { label: t('cancel'), kind: 'cancel', answers: false },
    { label: t('confirm'), answers: true },
  ]);
};

export const nexiPanel: Slice<NexiPanel> = (set, get) => {
  async function run(service: NexiService): Promise<void> {
    const config = await loadNexiConfig();
    if (!config) return tellError('nexi_not_configured');
    if (service === 'closeday' && !(await confirmCloseDay())) return;
    set({ nexiBusy: true, nexiResult: '…' });
    // The terminal hands receipts and texts over to the register itself.
    startNexiListener(config.listenPort, config.workstationId, config.terminalIp);
    const { text, receipt } = await askNexi(service, config);
    set({ nexiResult: text });
    const trouble = receipt && (await printReceipt(receipt));
    set({ nexiBusy: false, ...(trouble && { nexiResult: `${text}\n(${trouble})` }) });
  }
  /** From the tap on: a second one would ask about the terminal's day close twice. */
  let isAsked = false;
  return {
    nexiBusy: false,
    nexiResult: '',
    nexiSupportHost: '',
    setNexiSupportHost: (nexiSupportHost) => set({ nexiSupportHost }),
    runNexiService: async (service) => {
      if (isAsked || get().nexiBusy) return;
      isAsked = true;
      await run(service);
      isAsked = false;
    },
  };
};
