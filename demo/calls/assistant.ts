// The service's voice assistant, which the register calls for support. On the page of the demonstration somebody plays it, and
// reads what the register tells it.
import type { FastifyInstance } from 'fastify';
import { html } from '../html.ts';
import { location } from '../location.ts';
import type { MakersModule } from '../makersModules.ts';
import { takeTime } from '../requests/failures.ts';
import type { Shop } from '../shop.ts';

/**
 * State of one call, which the panel's buttons change and the page reads through `next`. Once it
 * has ended or failed, only a new dial starts another.
 */
interface Call {
  status: 'ringing' | 'talking' | 'ended' | 'failed';
  isSpeaking: boolean;
  userId?: string;
}

/**
 * The longest that `next` holds its answer back. After that the same news goes out with the same
 * count, and the page asks again.
 */
const WAIT_MS = 15_000;

const statusNames: Record<Call['status'], string> = {
  ringing: 'Es klingelt.',
  talking: 'Im Gespräch.',
  ended: 'Aufgelegt.',
  failed: 'Die Verbindung ist gestört.',
};

export class Assistant {
  call?: Call;
  /** What the register has told it in this call. */
  told: string[] = [];
  /** Whatever the caller says. */
  hearsNothing = false;
  /**
   * Tokens that were handed out and not yet used. Dialling takes one out, so each admission serves
   * for one call.
   */
  readonly #tokens = new Set<string>();
  /**
   * Counts the changes, so that the page can say which state it knows. It never goes back, not
   * even for a new call.
   */
  #changes = 0;
  #wake = () => {};

  admit(token: string): void {
    this.#tokens.add(token);
  }

  /**
   * Merges news into a call that still rings or talks; an ended or failed one stays as it is, so a
   * late `talking` cannot revive it. The count rises and the waiting page wakes in either case.
   */
  change(call: Partial<Call>): void {
    // Who has hung up hears nothing more.
    if (this.call && /ringing|talking/.test(this.call.status)) this.call = { ...this.call, ...call };
    this.#changes += 1;
    this.#wake();
  }

  #news = () => ({ ...this.call, hearsNothing: this.hearsNothing, changes: this.#changes });

  /** The line that leads to it. */
  line = (sleep: Shop['sleep']): MakersModule => ({
    dial: (token: string, userId?: string) => {
      // `delete` tells whether the token was there and uses it up in one step: a second dial with
      // the same token throws.
      if (!this.#tokens.delete(token)) throw new Error('The token is not valid');
      this.call = { status: 'ringing', isSpeaking: false, ...(userId && { userId }) };
      this.told = [];
      // The count goes along with the first answer. The page hands it back to `next` and so learns
      // of a change made in between.
      return this.#news();
    },
    /** Waits for the next change. */
    next: async (changes: number) => {
      // The waiter is in place before the counts are compared. If the page knows 3 and the count
      // is already 5, it gets the latest state at once, with both changes merged; if both are 3,
      // it waits for `change` or the timeout. `#wake` holds one waiter, the last to ask.
      const isChanged = new Promise<void>((resolve) => {
        this.#wake = resolve;
      });
      if (changes === this.#changes) await Promise.race([isChanged, sleep(WAIT_MS)]);
      return this.#news();
    },
    tell: (text: string) => {
      if (this.call?.status !== 'talking') throw new Error('No session runs');
      this.told.push(text);
    },
    // It goes through `change`, so hanging up after a failure leaves the status at `failed`.
    hangUp: () => this.change({ status: 'ended' }),
  });
}

export function serveAssistant(app: FastifyInstance, shop: Shop): void {
  const { assistant } = shop;
  // The page's script takes `dial`, `next`, `tell` and `hangUp` from a global of this name, so the
  // two must stay alike.
  shop.makersModules.AssistantLine = assistant.line(shop.sleep);

  app.get('/owner/support/voice-session', async (request) => {
    await takeTime(shop, request);
    const { staff } = request;
    const conversationToken = shop.id();
    // Admitted before the answer goes out, since the page may dial as soon as it has the token.
    assistant.admit(conversationToken);
    const { id: restaurantId, name: restaurantName } = location;
    const caller = { restaurantId, restaurantName, businessNumber: 10482, userName: staff.name, role: staff.role };
    return { conversationToken, caller };
  });

  const keys: Record<string, () => void> = {
    Abheben: () => assistant.change({ status: 'talking', isSpeaking: false }),
    Spricht: () => assistant.change({ isSpeaking: true }),
    'Hört zu': () => assistant.change({ isSpeaking: false }),
    'Hört den Anrufer oder nichts': () => {
      assistant.hearsNothing = !assistant.hearsNothing;
      // The flag is no part of the call, so this empty change is what carries it to a waiting page
      // without delay.
      assistant.change({});
    },
    Auflegen: () => assistant.change({ status: 'ended' }),
    'Verbindung stören': () => assistant.change({ status: 'failed' }),
  };
  shop.panels.push({
    title: 'Support (Tuvo)',
    content: () => html`<p class="on">${assistant.call ? statusNames[assistant.call.status] : 'Niemand ruft an.'}
${assistant.call?.isSpeaking && 'Tuvo spricht.'} ${assistant.hearsNothing && 'Tuvo hört den Anrufer nicht.'}</p>
<form method="post" action="/demo/assistant">${Object.keys(keys).map((key) => html`<button name="key" value="${key}">${key}</button>`)}</form>
${assistant.told.map((text) => html`<p>${text}</p>`)}`,
  });
  app.post<{ Body: { key: string } }>('/demo/assistant', ({ body }, reply) => {
    // Own keys only: a posted `toString` would otherwise find an inherited function. An unknown
    // key changes nothing. The 303 makes the browser load the panel with GET, so reloading does
    // not press the button again.
    if (Object.hasOwn(keys, body.key)) keys[body.key]?.();
    return reply.redirect('/demo', 303);
  });
}

/** The kit tells of changes by itself, so this part lives in the page. */
const voiceKit = `{
  const { dial, next, tell, hangUp } = globalThis.AssistantLine;
  const listeners = new Set();
  const silent = { status: 'disconnected', isSpeaking: false, isMuted: false };
  let state = silent;
  let isHeard = false;
  let session;
  const change = (news) => {
    state = { ...state, ...news };
    for (const listener of listeners) listener();
  };
  const follow = async (own, { conversationToken, userId, onConnect }) => {
    for (let call = await dial(conversationToken, userId); session === own; call = await next(call.changes)) {
      if (call.status === 'failed') throw new Error('The connection has failed');
      if (call.status === 'ended') return change(silent);
      if (call.status !== 'talking') continue;
      const isNew = state.status !== 'connected';
      isHeard = !call.hearsNothing;
      change({ status: 'connected', isSpeaking: call.isSpeaking });
      if (isNew) onConnect();
    }
  };
  globalThis.VoiceKitModule = {
    getState: () => state,
    subscribe: (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    startSession: (start) => {
      const own = (session = {});
      change({ ...silent, status: 'connecting' });
      follow(own, start).catch((error) => {
        if (session !== own) return;
        change({ ...silent, status: 'error' });
        start.onError(error);
      });
    },
    endSession: async () => {
      if (!session) return;
      session = undefined;
      change(silent);
      await hangUp();
    },
    setMuted: (isMuted) => change({ isMuted }),
    sendContextualUpdate: tell,
    getInputVolume: () => (isHeard && !state.isMuted ? 0.2 : 0),
  };
}`;

/** The scripts that a page needs besides that of the line. */
export const assistantScripts = ({ url }: Shop): Record<string, string> => ({
  'VoiceKitModule.js': voiceKit,
  'AppSettingsModule.js': `globalThis.AppSettingsModule = { open: () => window.open('${url}/demo', '_blank', 'noopener') };`,
});
