/*
 * Guards the requests with a session token and offers the ways to get one: password with an
 * optional second step, PIN, or a login link confirmed on another device. Each way ends in the
 * same helper, which stores a token in `shop.sessions` and answers it with the account. On later
 * requests the hook looks that token up and puts the member on `request.staff`. Sign-ins that are
 * half done wait in `shop.secondFactors` and `shop.loginSessions` under tokens of their own, and
 * success removes them.
 */
import type { FastifyInstance } from 'fastify';
import { html, page } from '../html.ts';
import { displayToken, location } from '../location.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { type StaffMember, staffPicture } from './staff.ts';

declare module 'fastify' {
  interface FastifyRequest {
    /** Who is signed in; only the paths that need no session have nobody. */
    staff: StaffMember;
  }
}

/**
 * Told to the register in seconds, but added to `shop.now()` in milliseconds: 300 * 1000 = 300000.
 */
const LOGIN_SESSION_SECONDS = 300;

/** Requests that carry no session token: signing in, and what a browser opens by itself. */
const open =
  /^\/(auth|pictures|demo|login|display|receipt|app-versions\.json)(\/|$)|^\/pos\/(staff|pin\/login|login-session)$|^\/(owner\/cashrecycler)?$/;

/** The signed-in account as the register keeps it. */
const account = ({ id, name, email, role, permissions, ...member }: StaffMember) => ({
  id,
  name,
  email,
  role,
  permissions,
  locationId: location.id,
  location: { ...location, displayToken, posDisplaySendEnabled: true },
  restaurant: {
    id: 'sonnegg-gmbh',
    name: location.name,
    category: 'Bäckerei Café',
    address: location.address,
    demoMode: false,
  },
  posRegisterName: 'Theke',
  profilePicture: staffPicture({ id, name, email, role, permissions, ...member }),
});

export function serveSignIn(app: FastifyInstance, shop: Shop): void {
  const signIn = (member: StaffMember) => {
    // Earlier tokens of the same member stay in place, so one person can be signed in at several
    // registers.
    const token = shop.id();
    shop.sessions[token] = member.id;
    return { token, user: account(member) };
  };
  const byId = (id: unknown) => shop.staff.find((member) => member.id === id);

  app.addHook('onRequest', async (request) => {
    // The query has to go first, because `open` is anchored at the end: `/pos/staff?locationId=x`
    // would otherwise not match and would ask for a token.
    const path = request.url.split('?')[0] ?? '';
    if (open.test(path)) return;
    const token = request.headers.authorization?.replace(/^Bearer /, '') ?? '';
    // A session holds only the id, so the member is looked up anew for each request, and a change
    // to the member counts at once.
    const member = byId(shop.sessions[token]);
    if (!member) throw new Refusal(401, token ? 'invalid_token' : 'unauthorized');
    request.staff = member;
  });

  app.post<{ Body: { email?: string; password?: string } }>('/auth/login', ({ body }) => {
    // Only the typed address is put in lower case, so stored addresses have to be in lower case
    // already.
    const member = shop.staff.find(({ email }) => email === body?.email?.toLowerCase());
    if (!member || member.password !== body.password) throw new Refusal(401, 'E-Mail oder Passwort ist falsch.');
    if (!member.secondFactor) return signIn(member);
    const tempToken = shop.id();
    // With `random()` from 0 to just under 1 this gives 100000 to 999999, so six digits without a
    // leading zero.
    shop.secondFactors[tempToken] = { code: String(100000 + Math.floor(shop.random() * 900000)), staffId: member.id };
    return { requires2FA: true, tempToken };
  });
  app.post<{ Body: { tempToken?: string; code?: string } }>('/auth/verify-2fa', ({ body }) => {
    const waiting = shop.secondFactors[body?.tempToken ?? ''];
    const member = byId(waiting?.staffId);
    if (!waiting || !member || waiting.code !== body.code) throw new Refusal(401, 'Der Code ist falsch.');
    // Removed only after the right code: a mistyped one can be tried again with the same
    // `tempToken`, while a used one is gone.
    delete shop.secondFactors[body.tempToken ?? ''];
    return signIn(member);
  });

  app.get<{ Querystring: { locationId?: string } }>('/pos/staff', ({ query }) =>
    query.locationId === location.id
      ? shop.staff.map((member) => ({
          id: member.id,
          name: member.name,
          profilePicture: staffPicture(member),
          isOwner: member.role === 'RESTAURANT_OWNER',
          hasPin: member.pin !== undefined,
        }))
      : [],
  );
  app.post<{ Body: { userId?: string; pin?: string } }>('/pos/pin/login', ({ body }) => {
    const member = byId(body?.userId);
    // The first half refuses members without a PIN; otherwise a missing PIN in the body would
    // equal their missing PIN.
    if (!member?.pin || member.pin !== body.pin) throw new Refusal(401, 'PIN ungültig');
    return signIn(member);
  });
  app.post<{ Body: { pin?: string } }>('/pos/pin/set', ({ body, staff }) => {
    if (!/^\d{4}$/.test(body?.pin ?? '')) throw new Refusal(400, 'Der PIN braucht vier Ziffern.');
    // `staff` is the object the hook found in `shop.staff`, so the new PIN counts for the next PIN
    // login and shows in the picture.
    staff.pin = body.pin;
    return { success: true };
  });

  app.post<{ Body: { locationId?: string } }>('/pos/login-session', (request) => {
    if (request.body?.locationId !== location.id) throw new Refusal(404, 'Dieser Standort ist unbekannt.');
    const token = shop.id();
    shop.loginSessions[token] = shop.now() + LOGIN_SESSION_SECONDS * 1000;
    return { token, url: `${shop.url}/login/${token}`, expiresIn: LOGIN_SESSION_SECONDS };
  });
  // What the service's phone app does: somebody who is signed in there lets the register in.
  app.get<{ Params: { token: string } }>('/login/:token', ({ params }, reply) => {
    const people = shop.staff.map(
      ({ id, name }) =>
        html`<form method="post" action="/login/${params.token}/${id}"><button>Als ${name}</button></form>`,
    );
    return reply.type('text/html').send(page('Kasse anmelden', html`<h1>Kasse anmelden</h1>${people}`));
  });
  app.post<{ Params: { token: string; staffId: string } }>('/login/:token/:staffId', ({ params }) => {
    const member = byId(params.staffId);
    // A missing entry counts as a deadline of 0, so unknown, used and expired tokens all get the
    // same refusal.
    if (!member || !((shop.loginSessions[params.token] ?? 0) > shop.now()))
      throw new Refusal(404, 'Der Code ist abgelaufen.');
    delete shop.loginSessions[params.token];
    // The session goes to the register listening under this token; the browser that confirmed gets
    // only the sentence below.
    shop.events.of('/public').to(params.token).emit('pos-login:authorized', signIn(member));
    return 'Die Kasse ist angemeldet.';
  });
}
