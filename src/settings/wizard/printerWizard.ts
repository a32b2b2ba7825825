/*
 * Holds the whole state of adding one printer, together with the actions that move it from step to
 * step. Choosing a connection either starts a search, whose results pickFound turns into a
 * candidate, or makes the candidate directly. The candidate and the typed fields stay apart until
 * buildPrinterToSave joins them, which both testing and saving do afresh. Searches and tests run
 * asynchronously, so each takes a number from a counter and may write to the store only while that
 * number is still the latest.
 */
import { createStore, type StoreApi } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { networkState } from '../../platform/network.ts';
import { showAlert } from '../../platform/notices.ts';
import { deriveSubnet24FromIp, discoverViaMdns, sweepScan } from '../../printing/printerDiscovery.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { type FoundPrinter, newPrinterId, type PrinterConfig, usePrinterStore } from '../../printing/printerStore.ts';
import { troubleDetails } from '../../printing/printerTrouble.ts';
import { RAW_PORT } from '../../printing/transports/networkPrinter.ts';
import { readIp, readPort } from './manualAddress.ts';

/**
 * The kinds a printer can have, plus manual, which is only a way of entering one: the printer it
 * yields is of type network.
 */
export type Connection = 'network' | 'bluetooth' | 'usb' | 'sunmi' | 'manual';
/**
 * The choices that lead through the discover step; discover needs one search function for each.
 */
type SearchedConnection = Exclude<Connection, 'sunmi' | 'manual'>;
export type PrinterRole = 'receipt' | 'kitchen' | 'bar';

/** In most shops; asked when the register does not know its own network. */
const USUAL_NETWORK = '192.168.1';
/**
 * Four seconds for printers to announce themselves before the hosts are asked one by one.
 */
const BROWSE_MS = 4000;

interface WizardState {
  step: 'connection' | 'discover' | 'configure';
  choice: Connection | null;
  searching: boolean;
  /** While every host of the network is asked. */
  sweep: { done: number; total: number } | null;
  found: FoundPrinter[];
  ipText: string;
  portText: string;
  ipError: string;
  portError: string;
  /** What is being set up. */
  candidate: PrinterConfig | null;
  labelText: string;
  /** Kitchen and bar only bring the categories. */
  roles: PrinterRole[];
  /** In the order in which they were tapped. */
  categoryIds: string[];
  testState: 'idle' | 'running' | 'ok' | 'fail';
  testError: string;
}

interface WizardActions {
  onChooseConnection: (choice: Connection) => Promise<void>;
  pickFound: (printer: FoundPrinter) => void;
  back: () => void;
  typeIp: (text: string) => void;
  typePort: (text: string) => void;
  setLabelText: (text: string) => void;
  toggleRole: (role: PrinterRole) => void;
  toggleCategory: (id: string) => void;
  /** The printer that the fields describe; null, with the errors at the fields, when an address is none. */
  buildPrinterToSave: () => PrinterConfig | null;
  handleTest: () => Promise<void>;
  handleSave: () => void;
  /** What still runs has no effect any more. */
  close: () => void;
}

export type PrinterWizard = WizardState & WizardActions;

/**
 * Gives a new array each time, as the store must not be changed in place. Toggling a in [a, b]
 * gives [b], and toggling it again gives [b, a], so a returning item goes to the end.
 */
const toggled = <Item>(items: Item[], item: Item): Item[] =>
  items.includes(item) ? items.filter((each) => each !== item) : [...items, item];

/** How one printer joins the register: its connection, which one it is, what it prints, and a page that proves it. */
export const createPrinterWizard = (onClose: () => void): StoreApi<PrinterWizard> =>
  createStore<PrinterWizard>()((set, get) => {
    const t = (key: string) => useLanguageStore.getState().t(key);
    /** Only the latest search, and only the latest test, may say anything. */
    let search = 0;
    let test = 0;

    // Without a second argument the label field keeps its text, as it does for manual entry.
    const configure = (candidate: PrinterConfig, labelText = get().labelText) =>
      set({ candidate, labelText, step: 'configure' });

    // Sweeps the network only if no printer announced itself, since one answer is enough to skip
    // the slow way. A search given up in the meantime stops before the sweep.
    async function searchNetwork(isLatest: () => boolean): Promise<FoundPrinter[]> {
      const announced = await discoverViaMdns(BROWSE_MS);
      if (announced.length > 0 || !isLatest()) return announced;
      // A sweep that was given up may still report; without the check it would bring back the
      // progress that forgetSearch has cleared.
      const showProgress = (done: number, total: number) => {
        if (isLatest()) set({ sweep: { done, total } });
      };
      // Shows the progress at 0 of 254 while the own address is still being looked up.
      showProgress(0, 254);
      // A failed lookup is no reason to give up: without an own address the usual network is
      // swept.
      const own = await networkState().catch(() => undefined);
      return sweepScan(deriveSubnet24FromIp(own?.address) ?? USUAL_NETWORK, RAW_PORT, showProgress);
    }

    async function discover(choice: SearchedConnection): Promise<void> {
      const own = ++search;
      const isLatest = () => own === search;
      // Happens before the first await, so the step changes at once and results of an earlier
      // search are gone.
      set({ step: 'discover', found: [], searching: true, sweep: null });
      const ways = {
        network: () => searchNetwork(isLatest),
        bluetooth: PrinterManager.discoverBluetooth,
        usb: PrinterManager.discoverUSB,
      };
      try {
        const found = await ways[choice]();
        // Gives an id to printers that came without one; the other fields stay as they were found.
        if (isLatest()) set({ found: found.map((printer) => ({ ...printer, id: printer.id ?? newPrinterId() })) });
      } catch (error) {
        if (isLatest()) showAlert(t('error'), messageOf(error) || t('scan_failed'));
      }
      // If search 1 ends while search 2 is running, 1 is not the latest and must not switch off
      // the spinner of 2.
      if (isLatest()) set({ searching: false, sweep: null });
    }

    // Raising the number makes the running search outdated; its later results and errors are then
    // ignored.
    const forgetSearch = () => {
      search++;
      set({ searching: false, sweep: null });
    };
    const forgetTest = () => {
      test++;
      set({ testState: 'idle', testError: '' });
    };

    return {
      step: 'connection',
      choice: null,
      searching: false,
      sweep: null,
      found: [],
      ipText: '',
      portText: String(RAW_PORT),
      ipError: '',
      portError: '',
      candidate: null,
      labelText: '',
      roles: [],
      categoryIds: [],
      testState: 'idle',
      testError: '',

      onChooseConnection: async (choice) => {
        set({ choice });
        if (choice === 'manual') {
          forgetSearch();
          configure({ id: newPrinterId(), type: 'network', name: 'Manual', address: '' });
        } else if (choice === 'sunmi') {
          // Only one built-in printer can be registered. The alert leaves the step as it is.
          if (usePrinterStore.getState().printers.some(({ type }) => type === 'sunmi'))
            return showAlert(t('sunmi_already_added'));
          const label = t('sunmi_builtin');
          const builtin = { type: 'sunmi', name: 'Sunmi Built-in', address: 'sunmi-builtin' } as const;
          configure({ id: newPrinterId(), ...builtin, label }, label);
        } else await discover(choice);
      },

      pickFound: (printer) => {
        // The address identifies a printer here, so the same device cannot be added twice,
        // whatever its label.
        if (usePrinterStore.getState().printers.some(({ address }) => address === printer.address))
          return showAlert(t('printer_already_added'));
        configure({ ...printer, id: newPrinterId() }, printer.model || printer.name || '');
      },

      // Drops the test first, because its result belongs to the candidate being left. From the
      // configuration a searched printer leads back to the list, which is still in found; manual
      // and sunmi never had a list and lead back to the connections.
      back: () => {
        forgetTest();
        const { step, choice } = get();
        if (step === 'discover') forgetSearch();
        const wasSearched = step === 'configure' && choice !== 'manual' && choice !== 'sunmi';
        set({ step: wasSearched ? 'discover' : 'connection' });
      },

      typeIp: (ipText) => set({ ipText, ipError: '' }),
      typePort: (portText) => set({ portText, portError: '' }),
      setLabelText: (labelText) => set({ labelText }),
      toggleRole: (role) => set({ roles: toggled(get().roles, role) }),
      toggleCategory: (id) => set({ categoryIds: toggled(get().categoryIds, id) }),

      buildPrinterToSave: () => {
        const { candidate, choice, labelText, ipText, portText, roles, categoryIds } = get();
        if (!candidate) return null;
        const use = { isReceiptPrinter: roles.includes('receipt'), categoryIds };
        const label = labelText.trim();
        if (choice !== 'manual') return { ...candidate, label: label || candidate.label || candidate.name, ...use };
        const ip = readIp(ipText);
        const port = readPort(portText);
        // Both fields are judged before returning, so two wrong entries show both errors at once
        // and a corrected one loses its error.
        set({ ipError: ip ? '' : t('printer_err_invalid_ip'), portError: port ? '' : t('printer_err_invalid_port') });
        if (!ip || !port) return null;
        const address = `${ip}:${port}`;
        const count = usePrinterStore.getState().printers.length;
        return {
          ...candidate,
          type: 'network',
          address,
          name: `Network (${address})`,
          label: label || `Printer ${count + 1}`,
          ...use,
        };
      },

      handleTest: async () => {
        const printer = get().buildPrinterToSave();
        // A second tap during a running test prints no second page.
        if (!printer || get().testState === 'running') return;
        const own = ++test;
        set({ testState: 'running', testError: '' });
        try {
          await PrinterManager.testPrint(printer);
          // Going back or closing has raised the counter by then, and the result is dropped.
          if (own === test) set({ testState: 'ok' });
        } catch (error) {
          if (own === test) set({ testState: 'fail', testError: troubleDetails(error, 'print_error') });
        }
      },

      handleSave: () => {
        const printer = get().buildPrinterToSave();
        if (!printer) return;
        usePrinterStore.getState().addPrinter(printer);
        get().close();
      },

      // Both counters go up before onClose, so a late search or test neither writes to the store
      // nor raises an alert after the dialog is gone.
      close: () => {
        search++;
        test++;
        onClose();
      },
    };
  });
