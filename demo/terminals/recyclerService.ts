// What the service knows of the shop's cash recycler, and where its guests stand.
import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { francs, html } from '../html.ts';
import { callerOf } from '../requests/caller.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { denominations, type RecyclerTrouble, recyclerTroubles, signIn } from './cashRecycler.ts';

interface MovementBody {
  type?: string;
  amountCents?: number;
  notes?: string;
}

/**
 * The panel, the configuration and the form's route share one recycler object, so what a button
 * changes shows the next time either of the others is asked for. The movement route leaves the
 * machine alone and only writes to the shop's cash book.
 */
export function serveRecycler(app: FastifyInstance, shop: Shop): void {
  const { recycler } = shop.terminals;

  app.get('/pos/cashrecycler/config', () =>
    recycler.memory.isOn
      ? {
          cashRecyclerEnabled: true,
          cashRecyclerIp: '127.0.0.1',
          cashRecyclerPort: shop.recyclerPort,
          cashRecyclerUser: signIn.user,
          cashRecyclerPassword: signIn.password,
          cashRecyclerDeviceName: signIn.device,
        }
      : { cashRecyclerEnabled: false },
  );
  app.post<{ Body: MovementBody }>('/pos/cashrecycler/movement', (request) => {
    const { staff } = callerOf(request);
    // An owner passes without the permission; anybody else needs it.
    if (staff.role !== 'RESTAURANT_OWNER' && !staff.permissions['pos.cash_recycler'])
      throw new Refusal(403, 'permission_denied');
    // A request without a body is treated as an empty one, and so is refused as invalid_type
    // instead of failing here.
    const { type, amountCents, notes = '' } = request.body ?? {};
    if (type !== 'COLLECT' && type !== 'REPLENISH') throw new Refusal(400, 'invalid_type');
    const cents = wholeNumber(amountCents, 'amountCents');
    // The sign is seen from the machine: 5000 cents are entered as 5000 for REPLENISH and as -5000
    // for COLLECT.
    const intoMachineCents = type === 'REPLENISH' ? cents : -cents;
    // Drawer and machine are counted together: nothing came in, and nothing left.
    const entry = { at: new Date(shop.now()).toISOString(), amountCents: 0, intoMachineCents, reason: notes };
    shop.cashBook.push(entry);
    return entry;
  });

  shop.panels.push({
    title: 'Bargeld-Automat',
    content: () => {
      const { memory, payment, troubles, cashCents } = recycler;
      const on = (isOn: boolean) => (isOn ? { html: ' class="on"' } : '');
      // All buttons sit in one form and differ by name: the browser sends only the one pressed,
      // which tells the route below what to do.
      return html`<form method="post" action="/demo/recycler">
<button name="key" value="power"${on(memory.isOn)}>${memory.isOn ? 'Im Einsatz: ausser Betrieb nehmen' : 'In Betrieb nehmen'}</button>
${Object.entries(recyclerTroubles).map(([key, label]) => html`<button name="trouble" value="${key}" aria-pressed="${String(troubles.has(key as RecyclerTrouble))}"${on(troubles.has(key as RecyclerTrouble))}>${label}</button>`)}
${
  payment
    ? html`<p class="total">CHF ${francs(payment.amountCents)}</p>
${denominations.map((value) => html`<button name="insert" value="${value}">${value < 100 ? `${value} Rappen` : `${value / 100} Franken`}</button>`)}
<button name="key" value="cancel">Abbrechen</button>`
    : html`<p>Bereit</p>`
}
${memory.trayCents > 0 && html`<button name="key" value="take">CHF ${francs(memory.trayCents)} aus der Schale nehmen</button>`}</form>
<p>Im Automaten: <b>CHF ${francs(cashCents)}</b></p>
<table>${memory.transactions
        .slice(-6)
        .reverse()
        .map(
          ({ seqNo, amountCents, status }) =>
            html`<tr><td>${seqNo}</td><td>${status[1]}</td><td class="cents">${francs(amountCents)}</td></tr>`,
        )}</table>`;
    },
  });

  app.post<{ Body: { key?: string; insert?: string; trouble?: string } }>('/demo/recycler', ({ body }, reply) => {
    const { key, insert, trouble } = body;
    if (key === 'power') recycler.memory.isOn = !recycler.memory.isOn;
    if (key === 'cancel') recycler.cancel();
    if (key === 'take') recycler.takeChange();
    // Without an insert field Number gives NaN, which equals no denomination, so nothing goes in.
    // Only an exact denomination gets through.
    if (denominations.some((value) => value === Number(insert))) recycler.insert(Number(insert));
    // Each press switches a trouble over: delete tells whether it was set, and only if it was not
    // is it added. One press sets it, the next clears it.
    if (trouble && trouble in recyclerTroubles && !recycler.troubles.delete(trouble as RecyclerTrouble))
      recycler.troubles.add(trouble as RecyclerTrouble);
    // 303 makes the browser fetch the page with GET, so reloading it does not press the button
    // again.
    return reply.redirect('/demo', 303);
  });
}
