import { type EffectCallback, useEffect } from 'react';
import { keepPromotionsCurrent } from '../cart/promotions/promotionUpkeep.ts';
import { startFritzMonitorFromStorage } from '../contacts/fritzMonitor.ts';
import { startSipMonitorFromStorage } from '../contacts/sipMonitor.ts';
import { startUsbModemMonitorFromStorage } from '../contacts/usbModemMonitor.ts';
import type { Stop } from '../platform/clock.ts';
import { onForeground } from '../platform/foreground.ts';
import { loadDeclarationState } from '../printing/declarations.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { useCartBroadcast } from '../selling/cartBroadcast.ts';
import { useFeaturesStore } from '../session/featuresStore.ts';
import { initOfflineSync } from '../session/offlineSync.ts';
import { ensureShiftAfterLogin } from '../shifts/shiftAutoStart.ts';

/**
 * What the register wakes when the main shell opens, in this order. Nothing here waits for anything or keeps the shell
 * from showing, and a step that fails leaves the others alone. It all runs again at each sign-in.
 */
export function useShellStart(): void {
  useStep(loadFeatures);
  useStep(keepPromotionsCurrent);
  useStep(startCallerMonitors);
  useCartBroadcast();
  useStep(keepShiftOpen);
  useStep(wakePrinters);
  useStep(initOfflineSync);
  useStep(loadDeclarations);
}

/** What a step answers ends it when the shell closes; the others go on. */
const useStep = (start: EffectCallback): void => useEffect(start, [start]);

function loadFeatures(): void {
  void useFeaturesStore.getState().load();
}

function startCallerMonitors(): void {
  void startFritzMonitorFromStorage();
  void startSipMonitorFromStorage();
  void startUsbModemMonitorFromStorage();
}

function keepShiftOpen(): Stop {
  void ensureShiftAfterLogin('app-ready');
  return onForeground(() => void ensureShiftAfterLogin('foreground'));
}

function wakePrinters(): void {
  const { loadPrinterConfig, syncWithServer } = usePrinterStore.getState();
  void loadPrinterConfig().then(syncWithServer);
}

function loadDeclarations(): void {
  void loadDeclarationState();
}
