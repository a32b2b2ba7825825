/*
 * Shows the settings as tabs below a header that holds the save button. Each visit makes its own
 * settings store, starts the loading and hands the store down through SettingsContext, where
 * header, tabs and dialogs meet. Printers and the signed-in user come from stores that outlive the
 * visit. For owners, the terminal test screen can take the place of header and tabs.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { PrinterManager } from '../printing/printerManager.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { openOwnerPanel } from '../session/ownerPanel.ts';
import { isOwner } from '../session/signedInUser.ts';
import { Button } from '../ui/Button.tsx';
import { ScreenHead } from '../ui/ScreenHead.tsx';
import { Tabs } from '../ui/Tabs.tsx';
import { SettingsCallerTab } from './callers/SettingsCallerTab.tsx';
import { SettingsConnectionsTab } from './connections/SettingsConnectionsTab.tsx';
import { SettingsGeneralTab } from './general/SettingsGeneralTab.tsx';
import { SettingsManagementTab } from './management/SettingsManagementTab.tsx';
import { usePrinterStatus } from './printers/usePrinterStatus.ts';
import { SettingsDialogs } from './SettingsDialogs.tsx';
import { SettingsPrinterTab } from './SettingsPrinterTab.tsx';
import style from './SettingsScreen.module.css';
import { createSettingsStore, SETTINGS_TABS, SettingsContext, type SettingsTab, useSettings } from './settingsStore.ts';
import { WorldlineTimTestScreen } from './worldline/WorldlineTimTestScreen.tsx';

/**
 * The Record type makes the compiler ask for an entry per SettingsTab. The order on screen comes
 * from SETTINGS_TABS, not from here.
 */
const tabs: Record<SettingsTab, { labelKey: string; Tab: ComponentType }> = {
  allgemein: { labelKey: 'settings_tab_general', Tab: SettingsGeneralTab },
  verbindungen: { labelKey: 'settings_tab_connections', Tab: SettingsConnectionsTab },
  anrufe: { labelKey: 'settings_tab_caller', Tab: SettingsCallerTab },
  verwaltung: { labelKey: 'settings_tab_management', Tab: SettingsManagementTab },
  drucker: { labelKey: 'settings_tab_printer', Tab: SettingsPrinterTab },
};

/**
 * Neither call is waited for, so the screen appears at once and the printer store fills in later.
 */
function loadPrinters(): void {
  const { loadPrinterConfig, setSunmiDevice } = usePrinterStore.getState();
  void loadPrinterConfig();
  void PrinterManager.isSunmiDevice().then(setSunmiDevice);
}

/** What this register and its location are set to. Most of it holds at once; the rest is saved by the button above. */
export function SettingsScreen() {
  // Whoever takes the register over begins anew: what the last one had open or typed is not theirs.
  const userId = useAuthStore(({ user }) => user?.id);
  // A changed key makes React drop the old visit together with its store and mount a new one.
  return <SettingsVisit key={userId} />;
}

function SettingsVisit() {
  // The function is handed over, not called: React runs it once on mount, and later renders keep
  // the same store.
  const [store] = useState(createSettingsStore);
  useEffect(() => {
    store.getState().load();
    loadPrinters();
    // What openCallerSettings() returns becomes the cleanup of the effect, which React runs when
    // the visit ends.
    return store.getState().openCallerSettings();
  }, [store]);
  // This runs above the provider rendered below, so the hook cannot reach this visit's store
  // through the context.
  usePrinterStatus();
  return (
    <SettingsContext value={store}>
      <div className={style.screen}>
        <SettingsContent />
      </div>
      <SettingsDialogs />
    </SettingsContext>
  );
}

function SettingsContent() {
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  const timTestOpen = useSettings((state) => state.timTestOpen);
  const closeDialog = useSettings((state) => state.closeDialog);
  // Both are needed: if the flag is set but the user is no owner, the ordinary tabs are shown.
  if (timTestOpen && ownsShop)
    return (
      <div className={style.tab}>
        <WorldlineTimTestScreen onClose={() => closeDialog('timTestOpen')} appPackage="com.velnorapos" />
      </div>
    );
  return (
    <>
      <SettingsHeader />
      <ActiveTab />
    </>
  );
}

function SettingsHeader() {
  const t = useLanguageStore((state) => state.t);
  const ownsShop = useAuthStore(({ user }) => isOwner(user));
  const activeTab = useSettings((state) => state.activeTab);
  const setActiveTab = useSettings((state) => state.setActiveTab);
  // Only receipt and terminal changes wait for the button. With receiptDirty false and
  // terminalsDirty true, waits is true and the button turns primary.
  const waits = useSettings(({ receiptDirty, terminalsDirty }) => receiptDirty || terminalsDirty);
  const globalSaving = useSettings((state) => state.globalSaving);
  const handleGlobalSave = useSettings((state) => state.handleGlobalSave);
  // During a save the button is busy but not disabled, even if nothing is left waiting. It is
  // disabled only when nothing waits and no save runs.
  const tools = (
    <>
      {ownsShop && <Button onPress={() => void openOwnerPanel()}>{t('open_owner_panel')}</Button>}
      <Button
        kind={waits ? 'primary' : 'secondary'}
        busy={globalSaving}
        disabled={!globalSaving && !waits}
        onPress={() => void handleGlobalSave()}
      >
        {t('settings_save_changes')}
      </Button>
    </>
  );
  return (
    <ScreenHead title={t('settings_title')} tools={tools}>
      <Tabs
        items={SETTINGS_TABS.map((key) => ({ key, label: t(tabs[key].labelKey) }))}
        value={activeTab}
        onChange={setActiveTab}
      />
    </ScreenHead>
  );
}

function ActiveTab() {
  const activeTab = useSettings((state) => state.activeTab);
  // The capital letter matters: JSX would take a lower-case name for an HTML element.
  const { Tab } = tabs[activeTab];
  return (
    // Each one begins at its top, however far the last one was scrolled.
    <div key={activeTab} className={style.tab}>
      <Tab />
    </div>
  );
}
