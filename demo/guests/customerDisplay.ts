/*
 * Carries the cart from the register to a page that the guest sees. The register posts the cart or
 * clears it, and the page is built from whatever shop.cartPreview holds at that moment. There is
 * one preview for the whole shop.
 */
import type { FastifyInstance } from 'fastify';
import { francs, html, page } from '../html.ts';
import { displayToken } from '../location.ts';
import type { Shop } from '../shop.ts';

/** The cart as the register tells it to the screen that faces the guest. */
export interface CartPreview {
  items: { name: string; quantity: number; priceCents: number; optionsText: string | null }[];
  /**
   * Shown as the register sent it, not added up from the items.
   */
  totalCents: number;
}

export function serveCustomerDisplay(app: FastifyInstance, shop: Shop): void {
  app.get('/pos/customer-display/token', () => ({ token: displayToken }));
  app.post<{ Body: CartPreview }>('/pos/cart-preview', ({ body }) => {
    // Replaces the former cart as a whole, so each post must carry all lines.
    shop.cartPreview = body;
    return { success: true };
  });
  app.post('/pos/cart-clear', () => {
    shop.cartPreview = undefined;
    return { success: true };
  });

  app.get<{ Params: { token: string } }>('/display/:token', ({ params }, reply) => {
    // A wrong token gets the same welcome page as an empty cart, not an error.
    const cart = params.token === displayToken ? shop.cartPreview : undefined;
    const lines = cart?.items.map(
      ({ name, quantity, priceCents, optionsText }) =>
        html`<tr><td>${quantity}×</td><td>${name} <small>${optionsText ?? ''}</small></td><td class="cents">${francs(priceCents)}</td></tr>`,
    );
    return reply
      .type('text/html')
      .send(
        page(
          'Ihre Bestellung',
          html`<div data-live>${
            cart
              ? html`<h1>Ihre Bestellung</h1><table>${lines}</table><p class="total">CHF ${francs(cart.totalCents)}</p>`
              : html`<h1>Willkommen</h1>`
          }</div>`,
          1,
        ),
      );
  });
}
