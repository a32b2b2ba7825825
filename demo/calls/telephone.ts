// The telephone on the page of the demonstration: who calls the shop, and on which line.
import type { FastifyInstance } from 'fastify';
import { callArrives } from '../arrivals.ts';
import { guests, UNKNOWN_PHONE } from '../guests/people.ts';
import { html } from '../html.ts';
import type { Shop } from '../shop.ts';
import type { connectAdapter } from './adapter.ts';
import type { connectRouter } from './router.ts';
import type { VoiceModem } from './voiceModem.ts';

interface Lines {
  router: Awaited<ReturnType<typeof connectRouter>>;
  adapter: Awaited<ReturnType<typeof connectAdapter>>;
  modem: VoiceModem;
}

/**
 * From name to number, as the form names callers. The empty number stands for a withheld one,
 * which the lines tell in their own ways.
 */
const callers: Record<string, string> = {
  ...Object.fromEntries(guests),
  Unbekannt: UNKNOWN_PHONE,
  'Ohne Nummer': '',
};

/** As a telephone line tells it. */
const dialled = (phone: string): string => phone.replace('+41', '0').replaceAll(' ', '');

export function serveTelephone(app: FastifyInstance, shop: Shop, { router, adapter, modem }: Lines): void {
  const pairedPhone = () => shop.callerDevices.find(({ revokedAt }) => !revokedAt);
  // Without it, its line leads nowhere.
  const isModemPluggedIn = 'VoiceModem' in shop.makersModules;
  // Goes by the label: a line or key that needs the modem must have `Modem` in its name to vanish
  // with it.
  const works = (name: string) => isModemPluggedIn || !name.includes('Modem');
  // The id of the router's latest call, which hanging up has to name; undefined when there is none
  // to end.
  let call: number | undefined;
  let isPortTaken = false;
  let isPowerLost = false;

  const ring: Record<string, (phone: string) => unknown> = {
    Router: (phone) => {
      call = router.ring(dialled(phone));
    },
    Adapter: (phone) => adapter.ring(dialled(phone)),
    Modem: (phone) => modem.ring(dialled(phone)),
    Handy: (phone) => {
      const device = pairedPhone();
      // A paired phone can tell nothing about a withheld number, so neither the call nor
      // `lastSeenAt` is noted.
      if (!device || !phone) return;
      device.lastSeenAt = new Date(shop.now()).toISOString();
      callArrives(shop, phone);
    },
  };

  const keys: Record<string, () => unknown> = {
    Auflegen: () => {
      modem.hangUp();
      // Compared with undefined because the router's first id is 0. Clearing it afterwards keeps a
      // second press from ending the same call twice.
      if (call !== undefined) router.hangUp(call);
      call = undefined;
    },
    'Router startet neu': router.restart,
    'Router ohne Strom oder mit': () => {
      isPowerLost = !isPowerLost;
      router.losePower(isPowerLost);
    },
    'Port 5060 belegt oder frei': async () => {
      isPortTaken = !isPortTaken;
      // Listening fails while the register itself holds the port. The failure is swallowed so that
      // the form still gets its answer.
      if (isPortTaken) await adapter.takePort().catch(() => {});
      else adapter.leavePort();
    },
    'Leitung des Modems: Bell 202 oder ETSI': () => {
      // The modem tells the number only if the register has set the country code that fits this
      // line, B5 for `bell` and A6 for `etsi`. Otherwise it just rings.
      modem.line = modem.line === 'bell' ? 'etsi' : 'bell';
    },
    'Modem hängt oder geht': () => {
      modem.isSilent = !modem.isSilent;
    },
    'Handy der Inhaberin koppeln': () => {
      // Pairing needs a code that has not run out; the very moment of `until` still counts.
      if (!shop.callerPairing || shop.callerPairing.until < shop.now()) return;
      const lastSeenAt = new Date(shop.now()).toISOString();
      shop.callerDevices.push({
        id: shop.id(),
        name: 'Handy von Sandra Keller',
        source: 'app',
        lastSeenAt,
        revokedAt: null,
      });
      // The code is used up, so another press pairs no second phone.
      shop.callerPairing = undefined;
    },
  };

  shop.panels.push({
    title: 'Telefon',
    wide: true,
    content: () => html`<form method="post" action="/demo/telephone"><table>${Object.keys(callers).map(
      (who) =>
        html`<tr><th>${who}</th>${Object.keys(ring)
          .filter(works)
          .map((line) => html`<td><button name="call" value="${line}/${who}">${line}</button></td>`)}</tr>`,
    )}</table>${Object.keys(keys)
      .filter(works)
      .map((key) => html`<button name="key" value="${key}">${key}</button>`)}</form>
<p>Der Router hat die Adresse <b>${router.address}</b>. ${adapter.answers.length > 0 && `Der Adapter hörte zuletzt: ${adapter.answers.at(-1)}.`}</p>
<p>${shop.callerPairing && `Das Handy kennt den Code ${shop.callerPairing.code}.`} ${pairedPhone() ? 'Das Handy ist gekoppelt.' : 'Das Handy ist nicht gekoppelt.'}
${isModemPluggedIn && `Modem: ${modem.line === 'bell' ? 'Bell 202' : 'ETSI V.23'}${modem.isSilent ? ', hängt' : ''}.`}</p>`,
  });
  app.post<{ Body: { call?: string; key?: string } }>('/demo/telephone', async ({ body }, reply) => {
    // `Router/Ohne Nummer` becomes the line `Router` and the caller `Ohne Nummer`, whose number is
    // empty. Without a call both are empty and no line rings.
    const [line = '', who = ''] = body.call?.split('/') ?? [];
    // Not awaited: the adapter's promise settles only when the register has refused the call, and
    // the page would hang until then. The keys below are awaited, so the panel shows their result.
    if (Object.hasOwn(ring, line)) void ring[line]?.(callers[who] ?? '');
    if (body.key && Object.hasOwn(keys, body.key)) await keys[body.key]?.();
    return reply.redirect('/demo', 303);
  });
}
