import { createStore } from 'zustand';
import { amountOf } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import type { TimTransaction } from '../../platform/modules/worldlineTim.ts';
import { fieldsOf, isRecord } from '../../platform/outsideData.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { timLogDeviceId, uploadChangedTimLogs } from '../../terminals/worldline/timLogs.ts';
import {
  TIM_DEFAULT_PORT,
  timBalance,
  timCancel,
  timConnect,
  timCredit,
  timDeactivate,
  timGetStatus,
  timLogin,
  timLogout,
  timPortOf,
  timPurchase,
  timReversal,
  timShutdown,
} from '../../terminals/worldline/timTerminal.ts';
import { buildTimTestReceipt } from './timTestReceipt.ts';
import { formatTimResult } from './timTestResult.ts';

interface TimTestState {
  address: string;
  port: string;
  tipAllowed: boolean;
  dccAllowed: boolean;
  logDir: string;
  amount: string;
  tip: string;
  /** A step runs that no other may disturb. */
  busy: boolean;
  connected: boolean;
  lastReference: string;
  lastReceipt: TimTransaction | null;
  log: string[];
}

/** Typed francs in Rappen; 0 for what is no amount. */
export const typedCents = (text: string): number => Math.round(amountOf(text.trim().replace(',', '.')) * 100);

/** The test console of the Worldline terminal, new for each visit: one operation at a time, and what each answered. */
export function createTimTest(appPackage: string) {
  const store = createStore<TimTestState>(() => ({
    address: '',
    port: String(TIM_DEFAULT_PORT),
    tipAllowed: true,
    dccAllowed: true,
    logDir: `/sdcard/Android/data/${appPackage}/files/timapi-logs`,
    amount: '1.00',
    tip: '0',
    busy: false,
    connected: false,
    lastReference: '',
    lastReceipt: null,
    log: ['Bereit. Terminal-IP + Port prüfen, dann „Connect".'],
  }));
  const { getState, setState } = store;
  const note = (line: string): void => setState(({ log }) => ({ log: [...log, line] }));
  const noteFailure = (label: string, error: unknown): void => {
    const { code } = fieldsOf(error);
    note(`❌ ${label}: ${code ? `[${code}] ` : ''}${messageOf(error)}`);
  };

  /** Runs also while a step is busy: what is running can be looked at and cancelled. */
  async function forced(label: string, run: () => Promise<unknown>, then?: () => void): Promise<void> {
    note(`▶ ${label} …`);
    try {
      const result = await run();
      then?.();
      note(`✅ ${label}: ${formatTimResult(result)}`);
    } catch (error) {
      noteFailure(label, error);
    }
  }

  async function alone(work: () => Promise<void>): Promise<void> {
    if (getState().busy) return;
    setState({ busy: true });
    await work();
    setState({ busy: false });
  }

  const guarded = <Result>(label: string, run: () => Promise<Result>, then?: (result: Result) => void): Promise<void> =>
    alone(() =>
      forced(label, async () => {
        const result = await run();
        then?.(result);
        if (isRecord(result) && (result.merchantReceipt || result.cardholderReceipt))
          setState({ lastReceipt: result as TimTransaction });
        return result;
      }),
    );

  const keepReference = ({ sixTrxRefNum }: TimTransaction): void => {
    if (sixTrxRefNum) setState({ lastReference: sixTrxRefNum });
  };
  const amountCents = (): number => typedCents(getState().amount);

  return {
    store,
    connect: () => {
      const { address, port, tipAllowed, dccAllowed, logDir } = getState();
      const options = {
        tipAllowed,
        dcc: dccAllowed,
        posId: '1',
        userId: 1,
        ...(logDir.trim() && { logDir: logDir.trim() }),
      };
      const run = () => timConnect(address.trim(), timPortOf(port), options);
      return guarded('Connect', run, () => setState({ connected: true }));
    },
    status: () => forced('Status', timGetStatus),
    login: () => guarded('Login', timLogin),
    logout: () => guarded('Logout', timLogout),
    deactivate: () => guarded('Deactivate', timDeactivate),
    disconnect: () => forced('Disconnect', timShutdown, () => setState({ connected: false })),
    purchase: () =>
      guarded('Purchase', () => timPurchase(amountCents(), 'CHF', typedCents(getState().tip)), keepReference),
    credit: () => guarded('Credit', () => timCredit(amountCents(), 'CHF'), keepReference),
    reversal: async () => {
      const { lastReference } = getState();
      if (lastReference) await guarded('Reversal', () => timReversal(amountCents(), 'CHF', lastReference));
      else note('❌ Reversal: kein sixTrxRefNum — erst Purchase/Credit ausführen.');
    },
    balance: () => guarded('Balance', timBalance),
    cancel: () => forced('Cancel', timCancel),
    uploadLogs: () =>
      alone(async () => {
        note('▶ TIM-Logs hochladen (alle Dateien) …');
        try {
          const deviceId = timLogDeviceId(getState().address.trim() || 'cert');
          const { uploaded, failed } = await uploadChangedTimLogs(deviceId, {
            force: true,
            log: (line) => note(`  ${line}`),
          });
          const alsoFailed = failed.length ? `, ${failed.length} fehlgeschlagen` : '';
          if (uploaded.length || failed.length) note(`✅ ${uploaded.length} Datei(en) hochgeladen${alsoFailed}`);
          else note('❌ Kein TimApi-Log auf dem Gerät gefunden.');
        } catch (error) {
          note(`❌ Log-Upload fehlgeschlagen: ${messageOf(error)}`);
        }
      }),
    printReceipt: () =>
      alone(async () => {
        const printer = usePrinterStore.getState().getReceiptPrinter();
        const { lastReceipt } = getState();
        if (!printer) return note('❌ Beleg drucken: kein Beleg-Drucker konfiguriert (Settings → Drucker).');
        if (!lastReceipt)
          return note('❌ Beleg drucken: kein Beleg vorhanden — erst eine Transaktion (Purchase/Credit/…) ausführen.');
        note('▶ Beleg drucken (Beweis) …');
        try {
          await PrinterManager.printRaw(printer, buildTimTestReceipt(lastReceipt));
          note('✅ Beleg gedruckt.');
        } catch (error) {
          note(`❌ Beleg drucken: ${messageOf(error)}`);
        }
      }),
    clearLog: () => setState({ log: [] }),
  };
}

export type TimTest = ReturnType<typeof createTimTest>;
