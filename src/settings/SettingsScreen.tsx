import { type ComponentType, useEffect, useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { PrinterManager } from '../printing/printerManager.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { Button } from '../ui/Button.tsx';
import { ScreenHead } from '../ui/ScreenHead.tsx';
import { Tabs } from '../ui/Tabs.tsx';
import { SettingsCallerTab } from './callers/SettingsCallerTab.tsx';
import { usePrinterStatus } from './printers/usePrinterStatus.ts';
import { SettingsPrinterTab } from './SettingsPrinterTab.tsx';
import style from './SettingsScreen.module.css';
import { createSettingsStore, SETTINGS_TABS, SettingsContext, type SettingsTab, useSettings } from './settingsStore.ts';
import { WorldlineTimTestScreen } from './worldline/WorldlineTimTestScreen.tsx';

const tabs: Record<SettingsTab, { labelKey: string; Tab: ComponentType }> = {
  anrufe: { labelKey: 'settings_tab_caller', Tab: SettingsCallerTab },
  drucker: { labelKey: 'settings_tab_printer', Tab: SettingsPrinterTab },
};

function loadPrinters(): void {
  const { loadPrinterConfig, setSunmiDevice } = usePrinterStore.getState();
  void loadPrinterConfig();
  void PrinterManager.isSunmiDevice().then(setSunmiDevice);
}

/** What this register and its location are set to. Most of it holds at once; the rest is saved by the button above. */
export function SettingsScreen() {
  const [store] = useState(createSettingsStore);
  useEffect(() => {
    store.getState().load();
    loadPrinters();
    return store.getState().openCallerSettings();
  }, [store]);
  usePrinterStatus();
  return (
    <SettingsContext value={store}>
      <div className={style.screen}>
        <SettingsContent />
      </div>
    </SettingsContext>
  );
}

function SettingsContent() {
  const { timTestIsOpen, openTimTest } = useSettings((state) => state);
  if (timTestIsOpen)
    return (
      <div className={style.tab}>
        <WorldlineTimTestScreen onClose={() => openTimTest(false)} appPackage="com.velnorapos" />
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
  const { activeTab, setActiveTab, receiptDirty, receiptSaving, globalSaving, handleGlobalSave } = useSettings(
    (state) => state,
  );
  const save = (
    <Button
      kind={receiptDirty ? 'primary' : 'secondary'}
      busy={globalSaving}
      disabled={!globalSaving && (!receiptDirty || receiptSaving)}
      onPress={() => void handleGlobalSave()}
    >
      {t('settings_save_changes')}
    </Button>
  );
  return (
    <ScreenHead tools={save}>
      <Tabs
        items={SETTINGS_TABS.map((key) => ({ key, label: t(tabs[key].labelKey) }))}
        value={activeTab}
        onChange={setActiveTab}
      />
    </ScreenHead>
  );
}

function ActiveTab() {
  const { Tab } = tabs[useSettings(({ activeTab }) => activeTab)];
  return (
    <div className={style.tab}>
      <Tab />
    </div>
  );
}
