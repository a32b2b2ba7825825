import type { Life } from './life.ts';
import type { World } from './world.ts';

export interface Message {
  method: string;
  /** Path and query below the service's address. */
  path: string;
  headers: Record<string, string>;
  body: string;
}

export interface Answer {
  status: number;
  headers?: Record<string, string>;
  body: string;
}

/** The line between register and service, with everything that can happen to a request and to its answer. */
export interface Network {
  /** The share of requests that meet some mishap. */
  mishaps: number;
  /** Nothing gets through while it is cut. */
  cut: boolean;
  /** Bodies of requests that were refused without being carried out. */
  refused: string[];
  /** Called when the line was cut or mended, as the device notices it. */
  onChange: () => void;
  /** What the register calls in one of its lives. */
  fetchFor(life: Life): typeof fetch;
}

export const SERVICE = 'http://shop';

const refusal = (status: number, error?: string): Answer => ({ status, body: JSON.stringify(error ? { error } : {}) });

export function createNetwork(world: World, serve: (message: Message) => Promise<Answer>): Network {
  const network: Network = {
    mishaps: 0,
    cut: false,
    refused: [],
    onChange: () => {},
    fetchFor: (life) => async (input, init) => {
      const request = new Request(input, init);
      const message: Message = {
        method: request.method,
        path: request.url.slice(SERVICE.length),
        headers: Object.fromEntries(request.headers),
        body: await request.text(),
      };
      return new Promise((resolve, reject) => {
        const answer = ({ status, headers, body }: Answer, ms: number) =>
          life.after(ms, () => {
            if (network.cut) return;
            resolve(new Response(status === 204 ? null : body, { status, headers }));
          });
        const fail = () => life.after(world.between(1, 500), () => reject(new TypeError('fetch failed')));
        request.signal.addEventListener('abort', () => reject(request.signal.reason));

        const mishap = world.chance(network.mishaps) ? world.between(1, 10) : 0;
        world.note(`> ${message.method} ${message.path}${mishap ? ` meets mishap ${mishap}` : ''}`);
        if (network.cut) return void fail();
        if (mishap === 1) return; // lost on its way: nobody ever answers
        if (mishap === 3) return void answer({ ...refusal(502), headers: { 'x-no-answer': '1' } }, 20);

        if (mishap === 2 || mishap === 10) {
          network.refused.push(message.body);
          return void answer(mishap === 2 ? refusal(401, 'token_expired') : refusal(500, 'internal_error'), 20);
        }

        // The service carries it out whether or not the register still lives and listens.
        const arrive = (ms: number) =>
          world.after(ms, async () => {
            if (network.cut) return;
            const result = await world.hold(serve(message));
            world.note(`< ${result.status} ${message.method} ${message.path}`);
            if (mishap === 4) return; // the answer is lost
            if (mishap === 5) return void fail();
            if (mishap === 6) return void answer(refusal(504), 20);
            answer(result, mishap === 7 ? world.between(5000, 60000) : world.between(5, 100));
          });
        arrive(mishap === 8 ? world.between(5000, 60000) : world.between(5, 100));
        if (mishap === 9) arrive(world.between(5, 3000)); // it arrives twice
      });
    },
  };
  return network;
}
