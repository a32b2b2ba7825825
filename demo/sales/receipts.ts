/*
 * Serves what a register needs around the printed receipt: its settings, the logo as printer dots,
 * an archive, a receipt page and the list of printers. The routes keep their state on the shop
 * object and change it in place, so a change shows in the next answer. Orders are only looked up
 * here, never changed. Requests that don't fit are turned down by throwing a Refusal with a status
 * and a code.
 */
import type { FastifyInstance } from 'fastify';
import { francs, html, page } from '../html.ts';
import { location } from '../location.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { logo } from './logo.ts';
import { findOrder } from './orders.ts';

export const receiptSettings = {
  bonHeader: 'Täglich frisch aus der eigenen Backstube',
  bonFooter: 'Vielen Dank für Ihren Besuch!\nMo-Sa 06:00-19:00, So 07:00-17:00',
  logoUrl: logo,
  logoContrast: 128,
  currencyCode: 'CHF',
  taxInformation: '',
  openDrawerOnPrint: true,
  inactivityLockSec: 0,
  vatNumber: location.vatNumber,
  locationAddress: location.address.replace(', ', '\n'),
  locationPhone: location.phone,
};

/** In letters of its "data:" address. */
const LARGEST_LOGO = 200_000;

/** A printer as a register describes it. */
export interface PrinterRecord {
  id: string;
  [field: string]: unknown;
}

/** A picture as a printer takes it: a bit a dot, eight to a byte, black is 1. */
async function inDots(address: string, width: number, contrast: number) {
  // Imported inside the function, so that the canvas library is loaded by the first logo request
  // and not at startup.
  const { createCanvas, loadImage } = await import('@napi-rs/canvas');
  const picture = await loadImage(address);
  // Keeps the proportions: a picture of 600 by 200 at width 384 becomes 128 high.
  const height = Math.round((picture.height / picture.width) * width);
  const canvas = createCanvas(width, height).getContext('2d');
  // The white ground comes first. Transparent parts of a logo would otherwise read as 0 and print
  // black.
  canvas.fillStyle = '#fff';
  canvas.fillRect(0, 0, width, height);
  canvas.drawImage(picture, 0, 0, width, height);
  const dots = canvas.getImageData(0, 0, width, height).data;
  // Each row starts on a new byte, so a width of 10 takes 2 bytes a row and leaves 6 bits unused.
  const bytes = Buffer.alloc(Math.ceil(width / 8) * height);
  for (let at = 0; at < width * height; at++) {
    // At width 10, dot 13 is row 1, column 3: byte 1 * 2 + 0 = 2, and below it the bit 128 >> 3 =
    // 16.
    const byte = Math.floor(at / width) * Math.ceil(width / 8) + ((at % width) >> 3);
    // The pixel data has four values a dot, and at * 4 is the red one, which alone decides. A
    // higher contrast turns more dots black.
    if ((dots[at * 4] ?? 255) < contrast) bytes[byte] = (bytes[byte] ?? 0) | (128 >> ((at % width) & 7));
  }
  return { width, height, data: bytes.toString('base64') };
}

export function serveReceipts(app: FastifyInstance, shop: Shop): void {
  app.get('/pos/receipt-settings', () => shop.receiptSettings);
  app.put<{ Body: Record<string, unknown> }>('/pos/receipt-settings', ({ body }) => {
    if (String(body.logoUrl ?? '').length > LARGEST_LOGO) throw new Refusal(413, 'logo_too_large');
    // Merges into the shared settings, so fields that were not sent keep their values.
    return Object.assign(shop.receiptSettings, body);
  });
  app.get<{ Querystring: { width?: string; contrast?: string } }>('/pos/receipt-settings/logo-mono', ({ query }) => {
    const { logoUrl } = shop.receiptSettings;
    if (!logoUrl) throw new Refusal(404, 'no_logo');
    return inDots(logoUrl, Number(query.width ?? 384), Number(query.contrast ?? 128));
  });
  app.post<{ Body: Record<string, unknown> }>('/pos/receipt-archive', ({ body }) => {
    shop.receiptArchive.push({ ...body });
    return { success: true };
  });

  type ByOrder = { Params: { id: string } };
  app.get<ByOrder>('/receipt/:id', ({ params }, reply) => {
    const { items, totalCents, orderNumber } = findOrder(shop, params.id);
    const lines = items.map(
      ({ quantity, productName, lineGrossCents }) =>
        html`<tr><td>${quantity}× ${productName}</td><td class="cents">${francs(lineGrossCents)}</td></tr>`,
    );
    const content = html`<h1>${location.name}</h1><p>${orderNumber}</p><table>${lines}</table><p class="total">CHF ${francs(totalCents)}</p>`;
    return reply.type('text/html').send(page('Kassenbon', content));
  });
  app.post<ByOrder>('/pos/receipts/:id/qr', ({ params }) => ({
    url: `${shop.url}/receipt/${findOrder(shop, params.id).id}`,
  }));
  app.post<ByOrder & { Body: { email?: string } }>('/pos/receipts/:id/email', ({ params, body }) => {
    findOrder(shop, params.id);
    if (!/^\S+@\S+\.\S+$/.test(body?.email ?? '')) throw new Refusal(400, 'email_send_failed');
    // No mail leaves here: the request is only noted in sentReceipts.
    shop.sentReceipts.push({ orderId: params.id, ...body });
    return { success: true };
  });

  app.get('/pos/printers', () => shop.printers);
  app.post<{ Body: PrinterRecord }>('/pos/printers', ({ body }) => {
    if (!body?.id) throw new Refusal(400, 'invalid_request');
    const known = shop.printers.find(({ id }) => id === body.id);
    // Registering a known id again updates that entry, so the list doesn't grow by a second one.
    if (known) return Object.assign(known, body);
    shop.printers.push(body);
    return body;
  });
  // The routes below that name a printer go through here, so an unknown id ends in a 404 before
  // anything changes.
  const findPrinter = (id: string) => {
    const printer = shop.printers.find((each) => each.id === id);
    if (!printer) throw new Refusal(404, 'printer_not_found');
    return printer;
  };
  app.put<ByOrder & { Body: Record<string, unknown> }>('/pos/printers/:id', ({ params, body }) =>
    Object.assign(findPrinter(params.id), body),
  );
  app.delete<ByOrder>('/pos/printers/:id', ({ params }) => {
    // findPrinter throws for an unknown id, so indexOf can't give -1 here, with which splice would
    // remove the last printer.
    shop.printers.splice(shop.printers.indexOf(findPrinter(params.id)), 1);
    return { success: true };
  });
  app.post<ByOrder>('/pos/printers/:id/heartbeat', ({ params }) => {
    findPrinter(params.id).lastSeenAt = new Date(shop.now()).toISOString();
    return { success: true };
  });
}
