import { useEffect } from 'react';
import { offerInterruptedLegs } from '../cart/collected/interruptedLegs.ts';
import { keepPromotionsCurrent } from '../cart/promotions/promotionUpkeep.ts';
import { startFritzMonitorFromStorage } from '../contacts/monitors/fritzMonitor.ts';
import { startSipMonitorFromStorage } from '../contacts/monitors/sipMonitor.ts';
import { startUsbModemMonitorFromStorage } from '../contacts/monitors/usbModemMonitor.ts';
import { useCartBroadcast } from '../customerDisplay/cartBroadcast.ts';
import { startPendingGiftCardWatch } from '../loyalty/soldCards/pendingGiftCardWatch.ts';
import type { Stop } from '../platform/clock.ts';
import { onForeground } from '../platform/foreground.ts';
import { tellUnread } from '../platform/unreadNotices.ts';
import { keepPrintersCurrent } from '../printing/printerUpkeep.ts';
import { initOfflineSync } from '../service/queue/offlineSync.ts';
import { ensureShiftAfterLogin } from '../shifts/shiftAutoStart.ts';
import { useFeaturesStore } from '../shop/featuresStore.ts';
import { knowPaymentTypes } from '../shop/paymentTypeList.ts';
import { loadDeclarationState } from '../shop/products/declarations.ts';
import { startNexi } from '../terminals/nexi/startNexi.ts';
import { startSumUp } from '../terminals/sumup/startSumUp.ts';
import { flushTimTxEventBacklog } from '../terminals/terminalEvents.ts';
import { scheduleTimLogUploads } from '../terminals/worldline/scheduledLogUploads.ts';
import { startWorldline } from '../terminals/worldline/startWorldline.ts';
import { keepSplitBillsSettled } from '../unsent/split/flushSettles.ts';
import { tellRefusedBefore } from '../unsent/split/splitNotices.ts';

/**
 * What the register wakes when the main shell opens, in this order and again at each sign-in. No step waits for another,
 * and the shell waits for none: this comes behind its first view.
 */
export function ShellStart() {
  useStep(loadFeatures);
  useStep(keepPromotionsCurrent);
  useStep(startCallerMonitors);
  useCartBroadcast();
  useStep(keepShiftOpen);
  useStep(startPendingGiftCardWatch);
  useStep(startSumUp);
  useStep(keepPrintersCurrent);
  useStep(knowPaymentTypes);
  useStep(tellUnread);
  useStep(initOfflineSync);
  useStep(offerInterruptedLegs);
  useStep(loadDeclarationState);
  useStep(scheduleTimLogUploads);
  useStep(flushTimTxEventBacklog);
  useStep(keepSplitBillsSettled);
  useStep(tellRefusedBefore);
  useStep(startNexi);
  useStep(startWorldline);
  return null;
}

const warn = (error: unknown) => console.warn('[MainApp] Startschritt fehlgeschlagen:', error);

/** A step that answers with its end stops when the shell closes. One that fails leaves the others and the shell alone. */
const useStep = (start: () => Stop | Promise<unknown>): void =>
  useEffect(() => {
    try {
      const started = start();
      if (typeof started === 'function') return started;
      started.catch(warn);
    } catch (error) {
      warn(error);
    }
    return undefined;
  }, [start]);

const loadFeatures = () => useFeaturesStore.getState().load();

/** They go on without the shell: a call may come while nobody is signed in. */
const startCallerMonitors = () =>
  Promise.all([startFritzMonitorFromStorage(), startSipMonitorFromStorage(), startUsbModemMonitorFromStorage()]);

function keepShiftOpen(): Stop {
  void ensureShiftAfterLogin('app-ready');
  return onForeground(() => void ensureShiftAfterLogin('foreground'));
}
