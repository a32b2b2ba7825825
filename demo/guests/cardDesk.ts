// What the page of the demonstration shows of guests' cards, and the reader that they are held to.
import type { FastifyInstance } from 'fastify';
import { francs, html } from '../html.ts';
import type { MakersModule } from '../makersModules.ts';
import type { Shop } from '../shop.ts';
import type { CardHold } from './cardAccounts.ts';
import { holderOf } from './guestCards.ts';

/**
 * The keys are what the buttons send and what the set of troubles holds; the texts are their
 * labels.
 */
const troubles = { unplugged: 'Ausgesteckt', refused: 'Zugriff verweigert' } as const;
type Trouble = keyof typeof troubles;

/**
 * Shared by the page, which sets troubles and holds cards to it, and the module, through which a
 * register reads. One read can wait at a time.
 */
export interface UidReader {
  troubles: Set<Trouble>;
  /** What waits for a card. */
  waiting?: { take: (uid: string) => void; fail: (error: Error) => void } | undefined;
}

/**
 * Carries the code as a property, and in lower case as the message.
 */
const failure = (code: string) => Object.assign(new Error(code.toLowerCase()), { code });

/** Holds a card to the reader. Nobody may be waiting for it. */
export function holdToReader({ uidReader }: Shop, uid: string): void {
  // Puts a colon after each pair of digits but the last: "04A17C5200E381" becomes
  // "04:a1:7c:52:00:e3:81".
  uidReader.waiting?.take(uid.replace(/(..)(?=.)/g, '$1:').toLowerCase());
}

/** The reader as its maker's module shows it to a register. */
function readerModule(shop: Shop): MakersModule {
  const { uidReader: reader } = shop;
  return {
    // Reads the troubles at each call, so a press on the page shows at the next question.
    isAttached: () => ({
      attached: !reader.troubles.has('unplugged'),
      hasPermission: !reader.troubles.has('refused'),
      name: 'ACR1552',
    }),
    requestPermission: () => !reader.troubles.has('refused'),
    readUid: (timeoutMs: number) =>
      new Promise<string>((resolve, reject) => {
        // A new read ends the one before it, whose caller would otherwise wait until its timeout.
        reader.waiting?.fail(failure('ACR_CANCELLED'));
        const end = () => {
          // Clears the place only if this read still has it. The timer of an earlier read may fire
          // while a newer one waits and must not remove it.
          if (reader.waiting === waiting) reader.waiting = undefined;
        };
        const waiting = {
          take: (uid: string) => {
            end();
            resolve(uid);
          },
          fail: (error: Error) => {
            end();
            reject(error);
          },
        };
        reader.waiting = waiting;
        // The timer is not stopped when a card comes. Its late failure changes nothing, since a
        // promise settles once.
        void shop.sleep(timeoutMs).then(() => waiting.fail(failure('ACR_TIMEOUT')));
      }),
    cancelRead: () => reader.waiting?.fail(failure('ACR_CANCELLED')),
  };
}

const stateNames: Record<CardHold['state'], string> = { HELD: 'gehalten', RELEASED: 'zurück', PAID: 'bezahlt' };

export function serveCardDesk(app: FastifyInstance, shop: Shop): void {
  const { uidReader: reader, features } = shop;
  shop.makersModules.AcrCcidModule = readerModule(shop);

  const card = (uid: string, label: string) => html`<button name="card" value="${uid}">${label}</button>`;
  shop.panels.push({
    title: 'Kartenleser für Kundenkarten',
    // A function, so that the buttons follow the open tabs, accounts and troubles at the time the
    // page is drawn.
    content: () => html`<form method="post" action="/demo/uid-reader">
<button name="cards" value="switch"${features.customerCardTab ? { html: ' class="on"' } : ''}>Kundenkarten ${features.customerCardTab ? 'ausschalten' : 'einschalten'}</button>
${Object.entries(troubles).map(([trouble, label]) => {
  const isOn = reader.troubles.has(trouble as Trouble);
  return html`<button name="trouble" value="${trouble}" aria-pressed="${String(isOn)}"${isOn && { html: ' class="on"' }}>${label}</button>`;
})}
${card('new', 'Neue Karte hinhalten')}
${shop.cardTabs.flatMap((tab) => (tab.closed ? [] : card(tab.cardUid, `Rechnung: ${holderOf(tab)}`)))}
${shop.cardAccounts.flatMap((each) => (each.closed ? [] : card(each.cardUid, `Guthaben: ${holderOf(each)}`)))}</form>`,
  });
  // Shows open accounts with their last four holds, then the loyal customers with their points.
  shop.panels.push({
    title: 'Kundenkarten und Punkte',
    content: () =>
      html`<table>${shop.cardAccounts
        .filter(({ closed }) => !closed)
        .map(
          (
            each,
          ) => html`<tr><td><b>${each.cardUid}</b><br>${holderOf(each)}${each.allowNegative && ` (Minus bis ${francs(each.creditLimitCents)})`}</td>
<td>${shop.cardHolds
            .filter(({ accountId }) => accountId === each.id)
            .slice(-4)
            .map(({ amountCents, state }) => html`${francs(amountCents)} ${stateNames[state]}<br>`)}</td>
<td class="cents">${francs(each.balanceCents)}</td></tr>`,
        )}${shop.loyalCustomers.map(({ number, name, points }) => html`<tr><td><b>${number}</b><br>${name}</td><td></td><td class="cents">${points} Punkte</td></tr>`)}</table>`,
  });

  type Press = { card?: string; trouble?: Trouble; cards?: string };
  app.post<{ Body: Press }>('/demo/uid-reader', ({ body: { card: uid, trouble, cards } }, reply) => {
    if (uid) holdToReader(shop, uid === 'new' ? newUid(shop) : uid);
    // Works as a switch: delete answers true if the trouble was on and has now ended, and
    // otherwise it is added. Names that are not in the table are ignored.
    if (trouble && trouble in troubles && !reader.troubles.delete(trouble)) reader.troubles.add(trouble);
    if (cards) switchCards(shop);
    // With 303 the browser fetches the page by GET, so that reloading it does not press the button
    // again.
    return reply.redirect('/demo', 303);
  });
}

/**
 * "04" and twelve random hexadecimal digits make 14, the length and upper case of the cards that
 * the shop starts with.
 */
const newUid = ({ random }: Shop): string =>
  `04${Array.from({ length: 12 }, () => Math.floor(random() * 16).toString(16)).join('')}`.toUpperCase();

/** The shop begins or ends to work with guests' cards. */
export function switchCards({ features, events }: Shop): void {
  // Both features take the opposite of the first one, so they are equal afterwards even if they
  // differed before. The event follows the change, so that listeners read the new values.
  const isOn = !features.customerCardTab;
  Object.assign(features, { customerCardTab: isOn, customerCardBalance: isOn });
  events.emit('features:updated');
}
