/*
 * Sets up three network receipt printers and a label printer, and gives each a panel on the demo
 * page. servePrinters builds and plugs in a device for each record, then showPrinter adds its
 * panel, an image route for its sheets and a form route for its switches. Panels read the device
 * whenever their content is asked for, so the form routes just change its state and redirect.
 * Printers made elsewhere can use showPrinter too, as it needs no more than an id, a label and a
 * device.
 */
import type { FastifyInstance } from 'fastify';
import { html } from './html.ts';
import { PrinterDevice, type Trouble } from './printer/device.ts';
import { labelPicture } from './printer/labelPicture.ts';
import { LabelPrinter } from './printer/labelPrinter.ts';
import type { PrinterRecord } from './sales/receipts.ts';
import type { Shop } from './shop.ts';

/** Each printer has an address of its own that never changes, since registers remember where their printers are. */
const counter = {
  id: 'printer-theke',
  type: 'network',
  name: 'Bondrucker',
  vendor: 'Epson',
  model: 'TM-m30III',
  label: 'Theke',
  address: '127.0.0.11:9100',
  isReceiptPrinter: true,
  categoryIds: [],
};
const kitchen = {
  id: 'printer-kueche',
  type: 'network',
  name: 'Küchendrucker',
  vendor: 'Epson',
  model: 'TM-T20IV',
  label: 'Küche',
  address: '127.0.0.12:9100',
  categoryIds: ['warme-kueche', 'sandwiches-salate'],
};
const bar = {
  id: 'printer-bar',
  type: 'network',
  name: 'Bardrucker',
  vendor: 'Epson',
  model: 'TM-T88VII',
  label: 'Bar',
  address: '127.0.0.13:9100',
  categoryIds: ['heissgetraenke', 'kaltgetraenke'],
};

export const printers: PrinterRecord[] = [counter, kitchen, bar];

/**
 * The Record type demands a name for each Trouble. The keys also decide which buttons are drawn
 * and which values the form route accepts.
 */
const troubleNames: Record<Trouble, string> = {
  paperOut: 'Papier zu Ende',
  coverOpen: 'Deckel offen',
  silent: 'Hängt',
  slow: 'Langsam',
  unplugged: 'Ausgesteckt',
};

const SHOWN_SHEETS = 10;

/** Shows a printer's paper, its switches, and its drawer while that is open. */
export function showPrinter(
  app: FastifyInstance,
  shop: Shop,
  { id, label }: { id: string; label: string },
  printer: PrinterDevice,
): void {
  const path = `/demo/printers/${id}`;
  const switches = () =>
    Object.entries(troubleNames).map(([trouble, name]) => {
      const on = printer.troubles.has(trouble as Trouble);
      return html`<button name="trouble" value="${trouble}" aria-pressed="${String(on)}"${on ? { html: ' class="on"' } : ''}>${name}</button>`;
    });
  shop.panels.push({
    title: `Drucker ${label}`,
    wide: true,
    // Sheets are numbered before they are reversed, so each image address keeps the sheet's place
    // in printer.sheets. With 12 sheets the panel shows 11 down to 2.
    content: () => html`<form method="post" action="${path}">${switches()}
${printer.drawerOpen ? html`<button name="drawer" value="close" class="on">Schublade ist offen: schliessen</button>` : ''}</form>
<div style="display: flex; gap: 16px; overflow-x: auto; padding: 16px 0; align-items: start">${printer.sheets
      .map(
        ({ lines }, at) =>
          html`<img src="${path}/paper/${at}" alt="${lines.join('\n')}" width="300" style="box-shadow: 0 4px 14px #0005">`,
      )
      .reverse()
      .slice(0, SHOWN_SHEETS)}</div>`,
  });
  app.get<{ Params: { at: string } }>(`${path}/paper/:at`, async ({ params }, reply) => {
    const sheet = printer.sheets[Number(params.at)];
    // A place that is no number or lies past the end finds no sheet and ends here.
    if (!sheet) return reply.code(404).send();
    // The drawing library is large, and most who print here never look at the paper.
    const { drawSheet } = await import('./printer/drawSheet.ts');
    return reply
      .type('image/png')
      .header('cache-control', 'max-age=3600')
      .send(await drawSheet(sheet));
  });
  app.post<{ Body: { trouble?: Trouble; drawer?: string } }>(path, async ({ body }, reply) => {
    // Each press turns the trouble into its opposite, judged by the device's state now and not by
    // what the page showed.
    if (body.trouble && body.trouble in troubleNames)
      await printer.setTrouble(body.trouble, !printer.troubles.has(body.trouble));
    if (body.drawer) printer.drawerOpen = false;
    // 303 makes the browser fetch the page with GET, so reloading it does not press the switch
    // again.
    return reply.redirect('/demo', 303);
  });
}

async function servePrinter(app: FastifyInstance, shop: Shop, record: typeof bar): Promise<PrinterDevice> {
  const printer = new PrinterDevice(record.address, record.model, (ms) => shop.sleep(ms));
  // Waits for the device before its panel appears; if plugging in fails, no panel or route is
  // added.
  await printer.plugIn();
  showPrinter(app, shop, record, printer);
  return printer;
}

/**
 * The awaits run one after another, so the panels stand in the order counter, kitchen, bar.
 */
export const servePrinters = async (app: FastifyInstance, shop: Shop) => ({
  printer: await servePrinter(app, shop, counter),
  kitchenPrinter: await servePrinter(app, shop, kitchen),
  barPrinter: await servePrinter(app, shop, bar),
});

/** It is not among the shop's printers: registers keep its address themselves. */
export const LABEL_PRINTER_ADDRESS = '127.0.0.14:9100';

export async function serveLabelPrinter(app: FastifyInstance, shop: Shop): Promise<LabelPrinter> {
  const printer = new LabelPrinter(LABEL_PRINTER_ADDRESS);
  await printer.switchOn();
  shop.panels.push({
    title: 'Etikettendrucker',
    content:
      () => html`<form method="post" action="/demo/labels"><button>${printer.isOn ? 'Ausschalten' : 'Einschalten'}</button></form>
${printer.labels.slice(-SHOWN_SHEETS).reverse().map(labelPicture)}`,
  });
  app.post('/demo/labels', async (_request, reply) => {
    // switchOn is awaited so that isOn is already true when the browser loads the page again.
    await (printer.isOn ? printer.switchOff() : printer.switchOn());
    return reply.redirect('/demo', 303);
  });
  return printer;
}
