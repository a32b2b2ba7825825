/*
 * Builds the one store behind the settings screen and the hook that reads it. Each area brings a
 * slice with its own state and actions, and all of them share the same set and get, so one slice
 * can call another through the store. This file adds the frame around them: the active tab, the
 * open dialogs, the loading and the common save. A store is made with createSettingsStore and
 * handed down by SettingsContext, and components select from it with useSettings.
 */
import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { showToast } from '../platform/notices.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { isOwner } from '../session/signedInUser.ts';
import { type BusinessSettings, businessSettings } from './business/businessSettings.ts';
import { type CallerSettings, callerSettings } from './callers/callerSettings.ts';
import { cardProvider, type ProviderChoice } from './connections/cardProvider.ts';
import { type NexiPanel, nexiPanel } from './connections/nexiService.ts';
import { type SumUpAccount, sumUpAccount } from './connections/sumUpAccount.ts';
import { type TerminalCopy, terminalCopy } from './connections/terminalCopy.ts';
import { type DeviceSettings, deviceSettings } from './general/deviceSettings.ts';
import { type ManagementSettings, managementSettings } from './management/managementSettings.ts';
import { type SoundChoices, soundSettings } from './management/soundSettings.ts';
import { type PrinterCategories, printerCategories } from './printers/printerCategories.ts';
import { type PrintSettings, printSettings } from './printing/printSettings.ts';
import { type ReceiptCopy, receiptCopy } from './receipt/receiptCopy.ts';

/** In the order of the header. */
export const SETTINGS_TABS = ['allgemein', 'verbindungen', 'anrufe', 'verwaltung', 'drucker'] as const;
/**
 * Derived from the list, so a tab added there is a valid activeTab at once.
 */
export type SettingsTab = (typeof SETTINGS_TABS)[number];

/** What lies over the screen, or stands in its place. */
const closedDialogs = {
  menuManagerOpen: false,
  promotionsOpen: false,
  navOrderOpen: false,
  endShiftOpen: false,
  timTestOpen: false,
};
/**
 * The names of the dialogs come from the object above; a new flag there can be opened and closed
 * without further code.
 */
type OpenDialogs = typeof closedDialogs;

interface SettingsFrame extends OpenDialogs {
  activeTab: SettingsTab;
  globalSaving: boolean;
  setActiveTab: (tab: SettingsTab) => void;
  openDialog: (dialog: keyof OpenDialogs) => void;
  closeDialog: (dialog: keyof OpenDialogs) => void;
  /** Leads to the end of the shift, and out. */
  handleLogout: () => void;
  /** Everything that the screen shows is loaded side by side; what fails keeps its first value. */
  load: () => void;
  /** Saves whatever waits to be saved, on every tab. */
  handleGlobalSave: () => Promise<void>;
}

/**
 * All slices lie flat in one object. Names must be unique across them, since a later spread in
 * createSettingsStore would replace an earlier member of the same name.
 */
export type SettingsState = SettingsFrame &
  DeviceSettings &
  BusinessSettings &
  SoundChoices &
  ManagementSettings &
  ReceiptCopy &
  TerminalCopy &
  ProviderChoice &
  SumUpAccount &
  NexiPanel &
  PrintSettings &
  PrinterCategories &
  CallerSettings;

/** The state of one visit to the settings: whoever leaves drops what was not saved. */
export const createSettingsStore = (): StoreApi<SettingsState> =>
  createStore<SettingsState>()((set, get) => ({
    ...deviceSettings(set, get),
    ...businessSettings(set, get),
    ...soundSettings(set, get),
    ...managementSettings(set, get),
    ...receiptCopy(set, get),
    ...terminalCopy(set, get),
    ...cardProvider(set, get),
    ...sumUpAccount(set, get),
    ...nexiPanel(set, get),
    ...printSettings(set, get),
    ...printerCategories(set, get),
    ...callerSettings(set, get),

    activeTab: 'allgemein',
    globalSaving: false,
    setActiveTab: (activeTab) => set({ activeTab }),
    ...closedDialogs,
    // The dialog's name is the state key itself: openDialog('endShiftOpen') sets endShiftOpen to
    // true. Other dialogs keep their state.
    openDialog: (dialog) => set({ [dialog]: true }),
    closeDialog: (dialog) => set({ [dialog]: false }),

    // Signs nobody out by itself; it only opens the dialog for the end of the shift.
    handleLogout: () => get().openDialog('endShiftOpen'),

    // Nothing is awaited, so a slow request holds up none of the others, and the caller doesn't
    // learn when all is there.
    load: () => {
      const state = get();
      void state.loadDeviceSettings();
      void state.loadSounds();
      void state.fetchReceiptSettings();
      void state.loadPrintSettings();
      void state.loadCategories();
      // Another register may have changed what they print.
      void usePrinterStore.getState().syncWithServer();
      state.loadTerminals();
      state.loadCardProvider();
      void state.checkSumUpStatus();
      // Whoever isn't the owner stops here. What is added below this line is loaded for owners
      // only.
      if (!isOwner(useAuthStore.getState().user)) return;
      void state.fetchBusinessSettings();
      void state.loadTimeclockEntries();
    },

    handleGlobalSave: async () => {
      const { globalSaving, receiptDirty, terminalsDirty, handleReceiptSave, saveLocalTerminals } = get();
      // A second press during a save does nothing, and neither does a press when nothing waits;
      // then no success is told either.
      if (globalSaving || !(receiptDirty || terminalsDirty)) return;
      set({ globalSaving: true });
      // The argument true keeps the receipt's own success message back, so that one common message
      // can stand for both saves.
      const isReceiptSaved = !receiptDirty || (await handleReceiptSave(true));
      // Runs even if the receipt failed, so one failure doesn't hold back the other save.
      // terminalsDirty is read again because it may have changed while the receipt was being
      // saved.
      const areTerminalsSaved = !get().terminalsDirty || (await saveLocalTerminals(true));
      const { t } = useLanguageStore.getState();
      // Whatever failed has said so itself.
      if (isReceiptSaved && areTerminalsSaved) showToast(t('settings_saved_all'));
      set({ globalSaving: false });
    },
  }));

/**
 * Null outside a provider, which lets useSettings tell a misplaced component from a store with
 * first values.
 */
export const SettingsContext = createContext<StoreApi<SettingsState> | null>(null);

/** Within the settings screen: what this visit holds. */
export function useSettings<Value>(select: (state: SettingsState) => Value): Value {
  // The component renders again when the selected value is no longer the same one. Select what the
  // state already holds: an object built in the selector is a new one on each call.
  const store = useContext(SettingsContext);
  if (!store) throw new Error('outside the settings screen');
  return useStore(store, select);
}
