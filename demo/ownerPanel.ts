// The business's web back office: a door, and a page for whoever a register lets in.
import type { FastifyInstance } from 'fastify';
import { html, page } from './html.ts';
import { location } from './location.ts';
import { Refusal } from './requests/refusal.ts';
import type { Shop } from './shop.ts';
import type { StaffMember } from './staff/staff.ts';

const TITLE = 'Owner-Panel';

/** What only the owner may change. */
export function ownerOnly({ role }: StaffMember): void {
  if (role !== 'RESTAURANT_OWNER') throw new Refusal(403, 'owner_only');
}

export function serveOwnerPanel(app: FastifyInstance, shop: Shop): void {
  /** Each lets one person in, once. */
  const tokens = new Map<string, StaffMember>();
  const door = page(TITLE, html`<h1>${TITLE}</h1><p>${location.name}: Bitte anmelden.</p>`);

  app.post('/pos/sso/owner-panel', ({ staff }) => {
    ownerOnly(staff);
    const token = `${shop.id()}+/=`;
    tokens.set(token, staff);
    return { token };
  });
  app.get<{ Querystring: { token?: string; next?: string } }>('/auth/pos-sso', ({ query }, reply) => {
    const { token = '', next = '/' } = query;
    const member = tokens.get(token);
    tokens.delete(token);
    const inside = member && page(TITLE, html`<h1>${TITLE}</h1><p>Angemeldet: ${member.name}</p><p>Seite: ${next}</p>`);
    return reply.type('text/html').send(inside ?? door);
  });
  for (const path of ['/', '/owner/cashrecycler'])
    app.get(path, (_request, reply) => reply.type('text/html').send(door));
}
