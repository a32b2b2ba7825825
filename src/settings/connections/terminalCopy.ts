import { useLanguageStore } from '../../i18n/languageStore.ts';
import { credentials } from '../../platform/credentials.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { storage } from '../../platform/storage.ts';
import {
  NEXI_DEFAULT_LISTEN_PORT,
  NEXI_DEFAULT_PORT,
  NEXI_STORAGE_KEYS,
  type NexiConfig,
  proposedWorkstationId,
  saveNexiConfig,
} from '../../terminals/nexi/nexiConfig.ts';
import { startNexiListenerFromStorage, stopNexiListener } from '../../terminals/nexi/nexiListener.ts';
import {
  type CashRecyclerConfig,
  loadCashRecyclerConfig,
  saveCashRecyclerConfig,
} from '../../terminals/recycler/recyclerConfig.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';
import { TIM_DEFAULT_PORT } from '../../terminals/worldline/timTerminal.ts';
import { useRefundStore } from '../../tickets/refunds/refundStore.ts';
import { inTurn } from '../inTurn.ts';
import type { Slice } from '../slice.ts';
import { tellError } from '../tellError.ts';

/** What stands in the fields of the card terminals, as it was typed; the Nexi terminal's are named as in its settings. */
export interface TerminalFields extends Record<keyof NexiConfig, string> {
  sumUpApiKey: string;
  sumUpMerchantCode: string;
  worldlineIp: string;
  worldlinePort: string;
}

/** How this register reaches its card terminals and its cash recycler, while somebody works on it. */
export interface TerminalCopy {
  terminals: TerminalFields;
  recycler: CashRecyclerConfig;
  /** Something was edited since the last save that went well. */
  terminalsDirty: boolean;
  loadTerminals: () => void;
  editTerminals: (changes: Partial<TerminalFields>) => void;
  editRecycler: (changes: Partial<CashRecyclerConfig>) => void;
  /** Answers whether all is saved; a failure is told. Silent: the caller tells of the success. */
  saveLocalTerminals: (silent?: boolean) => Promise<boolean>;
}

export const SUMUP_API_KEY = 'sumup_api_key';

const nexiKeys: Record<keyof NexiConfig, string> = {
  terminalIp: NEXI_STORAGE_KEYS.ip,
  terminalPort: NEXI_STORAGE_KEYS.port,
  listenPort: NEXI_STORAGE_KEYS.listenPort,
  workstationId: NEXI_STORAGE_KEYS.workstationId,
};
const nexiNames = Object.keys(nexiKeys) as (keyof NexiConfig)[];

type PlainField = Exclude<keyof TerminalFields, keyof NexiConfig | 'sumUpApiKey'>;

/** Where every other field lies on the device, and what is written for an empty one. */
const plainFields: Record<PlainField, { key: string; standard: string }> = {
  sumUpMerchantCode: { key: 'sumup_merchant_code', standard: '' },
  worldlineIp: { key: 'wordline_terminal_ip', standard: '' },
  worldlinePort: { key: 'wordline_terminal_port', standard: String(TIM_DEFAULT_PORT) },
};
const plainNames = Object.keys(plainFields) as PlainField[];

type Read = () => Promise<void>;

export const terminalCopy: Slice<TerminalCopy> = (set, get) => {
  /** What somebody typed; a read that ends later leaves it alone. */
  let typed: Partial<TerminalFields> = {};
  let typedRecycler: Partial<CashRecyclerConfig> = {};

  const readText = (field: keyof TerminalFields, read: () => Promise<string | null>) => async () => {
    const text = await read();
    if (text) set({ terminals: { ...get().terminals, [field]: text, ...typed } });
  };
  const reads: Read[] = [
    ...plainNames.map((field) => readText(field, () => storage.get(plainFields[field].key))),
    ...nexiNames.map((field) => readText(field, () => storage.get(nexiKeys[field]))),
    readText('sumUpApiKey', () => credentials.get(SUMUP_API_KEY)),
    async () => {
      const stored = await loadCashRecyclerConfig();
      set({ recycler: { ...stored, ...typedRecycler } });
    },
  ];
  /** Each ends with itself when it failed. */
  let running: Promise<Read | null>[] | undefined;
  const begin = (read: Read): Promise<Read | null> =>
    read().then(
      () => null,
      () => read,
    );
  const unread = async (): Promise<Read[]> => (await Promise.all(running ?? [])).filter((read) => read !== null);

  /** Waits for what is still read, and tries once more what could not be. */
  async function isAllRead(): Promise<boolean> {
    running = (running ? await unread() : reads).map(begin);
    return (await unread()).length === 0;
  }

  async function write(fields: TerminalFields) {
    await credentials.set(SUMUP_API_KEY, fields.sumUpApiKey.trim());
    const texts = plainNames.map((name) => {
      const { key, standard } = plainFields[name];
      return [key, fields[name].trim() || standard];
    });
    await storage.change(Object.fromEntries(texts));
    await saveNexiConfig(fields);
    if (fields.terminalIp.trim()) void startNexiListenerFromStorage();
    else stopNexiListener();
  }

  async function save(silent: boolean): Promise<boolean> {
    const { t } = useLanguageStore.getState();
    try {
      // Blanks would take the place of what is only not read yet.
      if (!(await isAllRead())) throw new Error('not read');
      // A new address would cut off the receipt of the card that is being charged. Refunds take no lock.
      if (isCardPaymentActive() || useRefundStore.getState().busy) {
        showAlert(t('terminal_payment_running_title'), t('terminal_payment_running_message'));
        return false;
      }
      const { terminals, recycler } = get();
      await write(terminals);
      await saveCashRecyclerConfig(recycler);
      // What was edited meanwhile still waits.
      if (get().terminals === terminals && get().recycler === recycler) set({ terminalsDirty: false });
    } catch (error) {
      console.warn('[Settings] terminals not saved:', messageOf(error));
      tellError('save_failed');
      return false;
    }
    if (!silent) showToast(t('saved'));
    return true;
  }

  return {
    terminals: {
      sumUpApiKey: '',
      sumUpMerchantCode: '',
      worldlineIp: '',
      worldlinePort: String(TIM_DEFAULT_PORT),
      terminalIp: '',
      terminalPort: String(NEXI_DEFAULT_PORT),
      listenPort: String(NEXI_DEFAULT_LISTEN_PORT),
      workstationId: proposedWorkstationId(),
    },
    recycler: { enabled: false, host: '', port: '8080', user: '', pass: '', device: '' },
    terminalsDirty: false,

    loadTerminals: () => {
      running ??= reads.map(begin);
    },
    editTerminals: (changes) => {
      typed = { ...typed, ...changes };
      set({ terminals: { ...get().terminals, ...changes }, terminalsDirty: true });
    },
    editRecycler: (changes) => {
      typedRecycler = { ...typedRecycler, ...changes };
      set({ recycler: { ...get().recycler, ...changes }, terminalsDirty: true });
    },
    saveLocalTerminals: (silent = false) => inTurn('terminals', () => save(silent)),
  };
};
