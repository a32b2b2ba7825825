/*
 * Connects one receipt printer device with the demonstration page. The panel draws its buttons and
 * sheets from the state of the device, and its form posts to a route that changes this state and
 * leads back to /demo. Each picture of the paper comes from a route of its own, by the place of
 * the sheet in the device's list. The panel, both routes and the caller of servePrinter share the
 * same device.
 */
import type { FastifyInstance } from 'fastify';
import { html } from './html.ts';
import { PrinterDevice, type Trouble } from './printer/device.ts';
import type { Shop } from './shop.ts';

const troubleNames: Record<Trouble, string> = {
  paperOut: 'Papier zu Ende',
  coverOpen: 'Deckel offen',
  slow: 'Langsam',
  unplugged: 'Ausgesteckt',
};

const SHOWN_SHEETS = 10;

/** Plugs in the shop's receipt printer and shows its paper, its drawer and its switches. */
export async function servePrinter(app: FastifyInstance, shop: Shop): Promise<PrinterDevice> {
  const printer = new PrinterDevice((ms) => shop.sleep(ms));
  await printer.plugIn();
  shop.printers.push({
    id: 'printer-theke',
    type: 'network',
    name: 'Bondrucker',
    label: 'Theke',
    address: printer.address,
    isReceiptPrinter: true,
    categoryIds: [],
  });

  const switches = () =>
    Object.entries(troubleNames).map(([trouble, name]) => {
      const on = printer.troubles.has(trouble as Trouble);
      // The state is turned into a text because html writes a bare false as nothing. The class is
      // passed as markup, since its quotes would be escaped in a plain string.
      return html`<button name="trouble" value="${trouble}" aria-pressed="${String(on)}"${on ? { html: ' class="on"' } : ''}>${name}</button>`;
    });
  shop.panels.push({
    title: 'Bondrucker und Schublade',
    wide: true,
    // The sheets get their numbers before the list is turned round and cut. Of 12 sheets the
    // newest comes first with number 11, and the last one shown is number 2.
    content: () => html`<form method="post" action="/demo/printer">${switches()}
${printer.drawerOpen ? html`<button name="drawer" value="close" class="on">Schublade ist offen: schliessen</button>` : ''}</form>
<div style="display: flex; gap: 16px; overflow-x: auto; padding: 16px 0; align-items: start">${printer.sheets
      .map(
        ({ lines }, at) =>
          html`<img src="/demo/paper/${at}" alt="${lines.join('\n')}" width="300" style="box-shadow: 0 4px 14px #0005">`,
      )
      .reverse()
      .slice(0, SHOWN_SHEETS)}</div>`,
  });
  app.get<{ Params: { at: string } }>('/demo/paper/:at', async ({ params }, reply) => {
    // A text that is no number becomes NaN, which finds no sheet and ends in the 404.
    const sheet = printer.sheets[Number(params.at)];
    if (!sheet) return reply.code(404).send();
    // The drawing library is large, and most who print here never look at the paper.
    const { drawSheet } = await import('./printer/drawSheet.ts');
    return reply
      .type('image/png')
      .header('cache-control', 'max-age=3600')
      .send(await drawSheet(sheet));
  });
  app.post<{ Body: { trouble?: Trouble; drawer?: string } }>('/demo/printer', async ({ body }, reply) => {
    // The button sends the name of a trouble and no state. A press therefore turns over what the
    // device has at this moment, even if the page in the browser is older.
    if (body.trouble && body.trouble in troubleNames)
      await printer.setTrouble(body.trouble, !printer.troubles.has(body.trouble));
    if (body.drawer) printer.drawerOpen = false;
    // With a 303 the browser fetches /demo by GET, so loading the page again does not repeat the
    // press.
    return reply.redirect('/demo', 303);
  });
  return printer;
}
