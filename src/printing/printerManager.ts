import { asBitmapIfWanted } from './bitmap/asBitmapIfWanted.ts';
import { printBestellticket } from './cartSlips/orderSlip.ts';
import { openCashDrawer, openCashDrawerAllChannels } from './cashDrawer.ts';
import { buildKitchenBon, printKitchenBon } from './kitchen/kitchenBon.ts';
import { printGiftReceipt } from './layouts/giftReceipt.ts';
import { printPunchCardReceipt } from './layouts/punchCardReceipt.ts';
import { printReceipt } from './layouts/receipt.ts';
import { printStornoBeleg } from './layouts/stornoBeleg.ts';
import { testPrint } from './layouts/testPage.ts';
import { printVoucherReceipt } from './layouts/voucherReceipt.ts';
import { printCustomerCancelBon, printKitchenBonsOnly, printOrderToAllPrinters } from './orderPrintJobs.ts';
import { logPrint } from './printLog.ts';
import { archiveReceipt } from './receiptArchive.ts';
import { clearLogoCache, fetchLogoBitmap } from './receiptLogo.ts';
import { fetchReceiptSettings } from './receiptSettings.ts';
import { discoverBluetooth, printBluetooth } from './transports/bluetoothPrinter.ts';
import { builtinIsImin, isSunmiDevice, printSunmi } from './transports/builtinPrinter.ts';
import { printEposHttp, printNetwork, printTcpRaw } from './transports/networkPrinter.ts';
import { printRaw, printRawJobs, quickProbe, sendPayload } from './transports/printRaw.ts';
import { discoverUSB, printUSB } from './transports/usbPrinter.ts';

/** The register's one print service: whoever prints, prints through this. */
export const PrinterManager = {
  discoverBluetooth,
  builtinIsImin,
  isSunmiDevice,
  printRaw,
  sendPayload,
  printRawJobs,
  asBitmapIfWanted,
  printNetwork,
  printEposHttp,
  printTcpRaw,
  quickProbe,
  printBluetooth,
  printSunmi,
  discoverUSB,
  printUSB,
  testPrint,
  openCashDrawer,
  openCashDrawerAllChannels,
  clearLogoCache,
  fetchLogoBitmap,
  fetchReceiptSettings,
  printReceipt,
  printStornoBeleg,
  printVoucherReceipt,
  printPunchCardReceipt,
  printGiftReceipt,
  printBestellticket,
  printKitchenBon,
  buildKitchenBon,
  logPrint,
  printOrderToAllPrinters,
  printKitchenBonsOnly,
  printCustomerCancelBon,
  archiveReceipt,
};
