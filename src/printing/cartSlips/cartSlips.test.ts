/*
 * Prints order slips and open receipts from a filled cart to the simulated printers of a demo
 * shop, then compares the sheets, toasts and alerts. Each test plugs the printers in itself, since
 * the two slips find theirs in different ways: the order slip asks for the receipt printer, the
 * open receipt takes the selected one. Whole papers are held against snapshot files, while amounts
 * and failures are spelled out in the tests.
 */
import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { add, alerts, cart, product, startCart, toasts } from '../../../fixtures/cart.ts';
import { readable, setShop } from '../../../fixtures/paper.ts';
import { test } from '../../../fixtures/shop.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import type { CartLine } from '../../cart/lines/cartLine.ts';
import { loadedContent } from '../../cart/loaded/loadedContent.ts';
import type { CartState, ChangeOf } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import type { TaxRate } from '../../shop/taxRates.ts';
import { PrintoutBuilder } from '../layouts/printoutBuilder.ts';
import { type PrinterConfig, usePrinterStore } from '../printerStore.ts';
import { handlePrintOpenReceipt, handlePrintOrderSlip } from './cartSlips.ts';
import { printCartItem } from './openReceiptItems.ts';

/**
 * Only the percentage is filled in; the cast stands in for the other fields of a tax rate.
 */
const rate = (percent: number) => ({ taxRate: { rate: percent } as TaxRate });
/**
 * With 36 letters the name cannot share a line of 42 with a price such as "CHF 32.50".
 */
const fondue = product('fondue', 2850, { name: 'Käsefondue moitié-moitié im Caquelon', ...rate(8.1) });
const soup = product('suppe', 950, { name: 'Tagessuppe', ...rate(8.1) });
/**
 * Sold by weight: 0.345 kg at 2900 cents makes 1000.5 cents, which is no whole amount.
 */
const cheese = product('kaese', 2900, { name: 'Gruyère', unit: 'kg', ...rate(2.6) });

beforeEach(() => {
  startCart();
  setShop('de');
  useAuthStore.setState({
    user: {
      id: 'aylin',
      name: 'Aylin',
      restaurant: { name: 'Café Sonnegg' },
      location: { address: 'Marktgasse 12, Winterthur' },
    },
  });
});

/** The counter prints receipts, the bar is the printer that the register falls back to. */
function plugIn(shop: Shop): void {
  const printers = shop.printers as unknown as PrinterConfig[];
  // The third printer is the selected one, and the open receipts are expected on its sheets.
  usePrinterStore.setState({ printers, selectedPrinter: printers[2] ?? null });
}

/** A table that eats in courses, with all that a line can carry. */
function serveTable(more: ChangeOf<CartState> = {}): void {
  // Two soups at 9.50 make 19.00, and 10 % off leaves 17.10.
  add(soup, { quantity: 2, course: 1, itemDiscount: { type: 'PERCENTAGE', value: 10 } });
  add(fondue, {
    course: 2,
    variant: { id: 'gross', name: 'gross', priceCents: 3250 },
    addons: [{ id: 'kirsch', name: 'Kirsch', priceCents: 450 }],
    selectedOptions: [{ groupId: 'brot', groupName: 'Brot', optionName: 'Ruchbrot', priceCents: 0 }],
    note: 'ohne Knoblauch …',
  });
  add(cheese, { measuredQty: 0.345 });
  // `more` comes last, so a test can replace the table or the note as well as add to them.
  useCartStore.setState({ fulfillmentType: 'DINE_IN', tableNumber: 'P07', note: 'Geburtstag', ...more });
}

const delivery: ChangeOf<CartState> = {
  fulfillmentType: 'DELIVERY',
  phoneCustomer: {
    name: 'Frau Çelik',
    phone: '079 555 01 02',
    address: 'Kirchweg 5, 8400 Winterthur',
    note: '2. Stock',
  },
};

/**
 * The date would change a snapshot from day to day. A missing sheet gives undefined, so the
 * comparison fails instead of the filter.
 */
const withoutDate = (lines: string[] | undefined) => lines?.filter((line) => !/^Datum/.test(line)).join('\n');

test('the order slip comes out where receipts do, for a table and for a driver', async ({ service }) => {
  plugIn(service.shop);
  serveTable();
  await handlePrintOrderSlip();
  // The cart is changed in place, so the driver's slip still has the note from the table. The
  // table number stays in the cart too, but the slip passes it on only for DINE_IN.
  useCartStore.setState({ ...delivery, ...loadedContent({ id: 'o1', ticketNumber: 'T-104' }) });
  await handlePrintOrderSlip();
  // The bar printer is selected and must stay empty. The hint about the kitchen appears because
  // the shop has a kitchen printer.
  expect([toasts(), service.barPrinter.sheets]).toEqual([
    [expect.stringMatching(/^Bestellticket gedruckt\nDie Küche bekommt/)],
    [],
  ]);
  const [table, driver] = service.printer.sheets;
  await expect(withoutDate(table?.lines)).toMatchFileSnapshot('papers/orderSlip.txt');
  // Only the part from the note downwards is compared. Were the note missing, `indexOf` would give
  // -1 and leave just the last line, which fails against the snapshot.
  const block = driver?.lines.slice(driver.lines.indexOf('Notiz: Geburtstag')).join('\n');
  await expect(block).toMatchFileSnapshot('papers/delivery.txt');
});

test('the open receipt shows the cart of the tap, on the printer that is selected', async ({ service }) => {
  plugIn(service.shop);
  setShop('fr');
  serveTable({ discount: { type: 'FIXED', value: 0, amountCents: 500 } });
  // Not awaited on purpose: the cart is emptied and refilled while the receipt is still being
  // prepared. The paper has to show the cart as it was at the call, so the snapshot must be taken
  // before the first await.
  const printing = handlePrintOpenReceipt();
  cart().clearCart();
  add(soup);
  await printing;
  expect([alerts(), toasts(), service.printer.sheets]).toEqual([[], ['Bon gedruckt · NOCH NICHT BEZAHLT'], []]);
  await expect(withoutDate(service.barPrinter.sheets[0]?.lines)).toMatchFileSnapshot('papers/openReceipt.txt');
});

test('a loaded order tells how its amount comes about', async ({ service }) => {
  plugIn(service.shop);
  // The line keeps its stored 18.97, although two soups at 9.50 would be 19.00. From there 1897 -
  // 100 + 500 = 2297 cents, and rounding to 5 Rappen takes off 2 more, which leaves 22.95.
  cart().loadFromTicket({
    id: 'o1',
    totalCents: 2297,
    couponCode: 'GUT-AB12',
    deliveryFeeCents: 500,
    items: [
      { productId: 'suppe', productName: 'Tagessuppe', quantity: 2, unitBasePriceCents: 950, lineGrossCents: 1897 },
    ],
    payable: { pricingVersion: 1, totalCents: 2297, payableCents: 2297, discountCents: 100 },
  });
  await handlePrintOpenReceipt();
  const lines = service.barPrinter.sheets[0]?.lines ?? [];
  expect(lines.filter((line) => line.includes('CHF'))).toEqual([
    '2x Tagessuppe                    CHF 18.97',
    'Positionen:                      CHF 18.97',
    'Gutschein ...AB12:               -CHF 1.00',
    'Liefergebühr:                     CHF 5.00',
    'Rundung (5 Rappen):              -CHF 0.02',
    'TOTAL                            CHF 22.95',
  ]);
});

test('what a line got for less says why', () => {
  const share = { promotionId: 'suppentag', promotionName: 'Suppentag', discountCents: 950 };
  const line = { product: soup, quantity: 2, addons: [], selectedOptions: [] };
  const { t } = useLanguageStore.getState();
  // Prints a single cart line on fresh paper and returns its second line, where the reason stands.
  // The two soups cost 1900 cents and the line is printed with 950, so each reason has to account
  // for the other 950.
  const textOf = (more: Partial<CartLine>): string => {
    const paper = new PrintoutBuilder();
    printCartItem(paper, { ...line, ...more }, 950, t);
    return readable(paper.toBuffer()).split('\n')[1] ?? '';
  };
  // Free pieces are told by their number, the other reductions by their amount.
  expect(textOf({ freeItemPromo: { ...share, freeQuantity: 1 } })).toBe('  1x gratis (Aktion Suppentag)');
  expect(textOf({ ticketPromo: share })).toBe('  Suppentag (-CHF 9.50)');
  expect(textOf({ itemDiscount: { type: 'FIXED', value: 950 } })).toBe('  Rabatt (-CHF 9.50)');
});

// The cases run in the order of the checks: no printer, then an empty cart, then a printer that
// fails. Every expectation lists only the notices since the one before.
test('whoever pressed the key hears what is missing', async ({ service: { shop, printer, barPrinter } }) => {
  usePrinterStore.setState({ printers: [], selectedPrinter: null });
  await handlePrintOrderSlip();
  await handlePrintOpenReceipt();
  plugIn(shop);
  await handlePrintOrderSlip();
  // Without a printer the order slip shows a toast and the open receipt an alert. The empty cart
  // is reported by the order slip, once printers are there.
  expect([toasts(), alerts()]).toEqual([['Kein Drucker konfiguriert', 'Warenkorb ist leer'], ['Fehler']]);
  add(soup);
  // Both printers run out, because the two slips go to different ones.
  for (const each of [printer, barPrinter]) await each.setTrouble('paperOut', true);
  await handlePrintOrderSlip();
  await handlePrintOpenReceipt();
  expect([toasts(), alerts()]).toEqual([[expect.stringMatching(/^Der Drucker hat kein Papier\./)], []]);
  // The paper is still out here, but a printer that cannot be reached is reported as that.
  await printer.setTrouble('unplugged', true);
  await handlePrintOrderSlip();
  expect(toasts()).toEqual(['Netzwerkdrucker nicht erreichbar']);
});
