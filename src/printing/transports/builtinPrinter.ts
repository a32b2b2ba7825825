/*
 * Finds the register's own printer, iMin or Sunmi, and prints on it. The first caller starts the
 * search, and all later ones share its promise until a reset.
 */
import { toBase64 } from '../../platform/bytes.ts';
import { type IminPrinterModule, iminPrinter } from '../../platform/modules/iminPrinter.ts';
import { type SunmiPrinterModule, sunmiPrinter } from '../../platform/modules/sunmiPrinter.ts';
import { injectBuiltinCharsetInit } from '../builtinCharset.ts';
import { printFailureText } from '../printText.ts';

export type BuiltinPrinter = IminPrinterModule | SunmiPrinterModule;

const NO_PRINTER = ['NOT_FOUND', 'ERROR', 'UNKNOWN'];

async function isThere(module: BuiltinPrinter): Promise<boolean> {
  try {
    return !NO_PRINTER.includes(await module.getPrinterStatus());
  } catch {
    return false;
  }
}

async function findBuiltinPrinter(): Promise<BuiltinPrinter | undefined> {
  // iMin comes first: where both modules report a printer, Sunmi is not even asked.
  for (const module of [iminPrinter.get(), sunmiPrinter.get()]) if (module && (await isThere(module))) return module;
  return undefined;
}

/**
 * Undefined means not looked for yet. A search that found nothing is kept as well, as a promise of
 * undefined.
 */
let choice: Promise<BuiltinPrinter | undefined> | undefined;

/** The printer within the register, if it has one; asked for once, on first use. */
export function getBuiltinPrinter(): Promise<BuiltinPrinter | undefined> {
  choice ??= findBuiltinPrinter();
  return choice;
}

/** The next use looks for it again. */
export function resetBuiltinPrinter(): void {
  choice = undefined;
}

/**
 * True for an iMin printer too.
 */
export const isSunmiDevice = async (): Promise<boolean> => (await getBuiltinPrinter()) !== undefined;

export async function builtinIsImin(): Promise<boolean> {
  const builtin = await getBuiltinPrinter();
  // Without the first check, a register with neither module could pass as iMin, undefined being
  // equal to undefined.
  return builtin !== undefined && builtin === iminPrinter.get();
}

export async function printSunmi(bytes: Uint8Array): Promise<void> {
  const builtin = await getBuiltinPrinter();
  if (!builtin) throw new Error(printFailureText('printer_err_sunmi_unavailable'));
  await builtin.printRawData(toBase64((await builtinIsImin()) ? injectBuiltinCharsetInit(bytes) : bytes));
}
