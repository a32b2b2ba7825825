import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';
import { type CallerSettings, callerSettings } from './callers/callerSettings.ts';
import { type PrinterCategories, printerCategories } from './printers/printerCategories.ts';
import { type PrintSettings, printSettings } from './printing/printSettings.ts';
import { type ReceiptCopy, receiptCopy } from './receipt/receiptCopy.ts';

/** In the order of the header. */
export const SETTINGS_TABS = ['anrufe', 'drucker'] as const;
export type SettingsTab = (typeof SETTINGS_TABS)[number];

interface SettingsFrame {
  activeTab: SettingsTab;
  globalSaving: boolean;
  setActiveTab: (tab: SettingsTab) => void;
  /** The test console of the Worldline terminal stands in place of all else. */
  timTestIsOpen: boolean;
  openTimTest: (open: boolean) => void;
  /** Everything that the screen shows is loaded side by side; what fails keeps its first value. */
  load: () => void;
  /** Saves whatever waits to be saved, on every tab. */
  handleGlobalSave: () => Promise<void>;
}

export type SettingsState = SettingsFrame & ReceiptCopy & PrintSettings & PrinterCategories & CallerSettings;

/** The state of one visit to the settings: whoever leaves drops what was not saved. */
export const createSettingsStore = (): StoreApi<SettingsState> =>
  createStore<SettingsState>()((set, get) => ({
    ...receiptCopy(set, get),
    ...printSettings(set, get),
    ...printerCategories(set, get),
    ...callerSettings(set, get),

    activeTab: 'drucker',
    globalSaving: false,
    setActiveTab: (activeTab) => set({ activeTab }),
    timTestIsOpen: false,
    openTimTest: (timTestIsOpen) => set({ timTestIsOpen }),

    load: () => {
      const { fetchReceiptSettings, loadPrintSettings, loadCategories } = get();
      void fetchReceiptSettings();
      void loadPrintSettings();
      void loadCategories();
    },

    handleGlobalSave: async () => {
      if (get().globalSaving || !get().receiptDirty) return;
      set({ globalSaving: true });
      const isSaved = await get().handleReceiptSave(true);
      const { t } = useLanguageStore.getState();
      if (isSaved) showAlert(t('success'), t('settings_saved_all'));
      set({ globalSaving: false });
    },
  }));

export const SettingsContext = createContext<StoreApi<SettingsState> | null>(null);

/** Within the settings screen: what this visit holds. */
export function useSettings<Value>(select: (state: SettingsState) => Value): Value {
  const store = useContext(SettingsContext);
  if (!store) throw new Error('outside the settings screen');
  return useStore(store, select);
}
