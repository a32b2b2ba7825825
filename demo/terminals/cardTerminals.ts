// The shop's card terminals, as its service and its page know them.
import type { FastifyInstance } from 'fastify';
import { html } from '../html.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { CardReader, pressReaderKey, readerKeys } from './cardReader.ts';
import { type MakersTerminal, makersTroubles, sumUpModule, worldlineModule } from './makersTerminals.ts';
import { NexiTerminal, nexiTroubles } from './nexiTerminal.ts';

/** What the owner has entered at the service; null: the shop has none. */
export interface CardProviders {
  worldline: { terminalIp: string; terminalPort: number } | null;
  sumUp: { affiliateKey: string; accessToken: string } | null;
  postfinance: { terminalIdentifier: string } | null;
}

const ENTERED: { [Provider in keyof CardProviders]-?: NonNullable<CardProviders[Provider]> } = {
  worldline: { terminalIp: '127.0.0.1', terminalPort: 7784 },
  sumUp: { affiliateKey: 'sup_afk_sonnegg', accessToken: 'sup_sk_sonnegg' },
  postfinance: { terminalIdentifier: 'PF-0815' },
};

interface Checkout {
  state: 'PENDING' | 'SUCCESSFUL' | 'FAILED';
  paymentMethod?: string;
}

export function createTerminals(world: Pick<Shop, 'now' | 'sleep'>) {
  const reader = () => new CardReader(world.now);
  const makersTerminal = (): MakersTerminal => ({ reader: reader(), troubles: new Set() });
  return {
    nexi: new NexiTerminal(world),
    postfinance: reader(),
    worldline: makersTerminal(),
    sumUp: makersTerminal(),
    /** Payments that the service has started on the PostFinance terminal. */
    checkouts: new Map<string, Checkout>(),
  };
}

const names = { nexi: 'Nexi', postfinance: 'PostFinance', worldline: 'Worldline', sumUp: 'SumUp' } as const;
type Name = keyof typeof names;

export function serveCardTerminals(app: FastifyInstance, shop: Shop): void {
  // A shop that opens anew has other ones.
  const readerOf = (name: Name) => (name === 'postfinance' ? shop.terminals.postfinance : shop.terminals[name].reader);
  /** What can go wrong at a terminal, and what does. */
  const troublesOf = (name: Name): { labels: Record<string, string>; on: Set<string> } => ({
    labels: name === 'nexi' ? nexiTroubles : makersTroubles,
    on: name === 'postfinance' ? new Set() : shop.terminals[name].troubles,
  });
  Object.assign(shop.makersModules, {
    WorldlineTimModule: worldlineModule(shop.terminals.worldline),
    SumUpModule: sumUpModule(shop.terminals.sumUp),
  });

  app.get('/pos/wordline/credentials', () => ({
    configured: !!shop.cardProviders.worldline,
    ...shop.cardProviders.worldline,
  }));
  app.get('/pos/sumup/credentials', () => ({ configured: !!shop.cardProviders.sumUp, ...shop.cardProviders.sumUp }));
  app.get('/pos/postfinance/credentials', () => ({
    configured: !!shop.cardProviders.postfinance,
    ...shop.cardProviders.postfinance,
  }));

  app.post<{ Body: { amountCents: number; currency: string; reference: string } }>(
    '/pos/postfinance/terminal-checkout',
    ({ body: { amountCents, currency, reference } }) => {
      if (!shop.cardProviders.postfinance) throw new Refusal(409, 'not_configured');
      if (!(amountCents > 0) || currency !== 'CHF') throw new Refusal(400, 'invalid_amount');
      if (shop.terminals.postfinance.wish) throw new Refusal(409, 'terminal_busy');
      const transactionId = String(shop.now() * 1000 + shop.terminals.checkouts.size);
      const checkout: Checkout = { state: 'PENDING' };
      shop.terminals.checkouts.set(transactionId, checkout);
      void shop.terminals.postfinance.ask({ kind: 'charge', amountCents, reference }).then((entry) => {
        if (typeof entry === 'string') checkout.state = 'FAILED';
        else Object.assign(checkout, { state: 'SUCCESSFUL', paymentMethod: entry.card.name });
      });
      return { transactionId };
    },
  );
  app.get<{ Params: { id: string } }>('/pos/postfinance/checkout/:id/status', ({ params }) => {
    const checkout = shop.terminals.checkouts.get(params.id);
    if (!checkout) throw new Refusal(404, 'transaction_not_found');
    const { state, paymentMethod } = checkout;
    return { state, success: state === 'SUCCESSFUL', failed: state === 'FAILED', paymentMethod };
  });

  for (const name of Object.keys(names) as Name[])
    shop.panels.push({
      title: `Kartenterminal ${names[name]}`,
      content: () => html`<form method="post" action="/demo/card-terminal/${name}">
${name !== 'nexi' && html`<button name="provider" value="${name}"${shop.cardProviders[name] ? { html: ' class="on"' } : ''}>${shop.cardProviders[name] ? 'Im Einsatz: ausser Betrieb nehmen' : 'In Betrieb nehmen'}</button>`}
${
  name !== 'postfinance' &&
  Object.entries(troublesOf(name).labels).map(([trouble, label]) => {
    const on = troublesOf(name).on.has(trouble);
    return html`<button name="trouble" value="${trouble}" aria-pressed="${String(on)}"${on ? { html: ' class="on"' } : ''}>${label}</button>`;
  })
}
${readerKeys(readerOf(name))}</form>`,
    });

  type Press = { key?: string; tip?: string; trouble?: string; provider?: keyof CardProviders };
  app.post<{ Params: { name: Name }; Body: Press }>('/demo/card-terminal/:name', ({ params, body }, reply) => {
    const { key, tip, trouble, provider } = body;
    if (!(params.name in names)) throw new Refusal(404, 'not_found');
    if (key) pressReaderKey(readerOf(params.name), key, tip);
    const { labels, on } = troublesOf(params.name);
    if (trouble && trouble in labels && !on.delete(trouble)) on.add(trouble);
    if (provider && provider in ENTERED)
      Object.assign(shop.cardProviders, { [provider]: shop.cardProviders[provider] ? null : ENTERED[provider] });
    return reply.redirect('/demo', 303);
  });
}
