// Stand-ins for the modules that device makers build into their shells. The page gets them as such a shell gives them, as
// globals; what they do happens here, at the shop's devices.
import type { FastifyInstance } from 'fastify';
import type { Shop } from './shop.ts';

/** The operations of a module by name. A failure may carry a `code`, as the makers' do. */
export type MakersModule = Record<string, (...values: never[]) => unknown>;

const callTheShop = (name: string, operations: string[]): string =>
  `globalThis.${name} = Object.fromEntries(${JSON.stringify(operations)}.map((operation) => [operation, async (...values) => {
  const answer = await fetch('/service/demo/makers/${name}/' + operation, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(values),
  });
  const { result, failure } = await answer.json();
  if (failure) throw Object.assign(new Error(failure.message), failure);
  return result;
}]));`;

/** The script with which a module comes into the page. */
export const makersScripts = ({ makersModules }: Shop): Record<string, string> =>
  Object.fromEntries(
    Object.entries(makersModules).map(([name, module]) => [`${name}.js`, callTheShop(name, Object.keys(module))]),
  );

export function serveMakersModules(app: FastifyInstance, { makersModules }: Shop): void {
  type Call = { Params: { name: string; operation: string }; Body: never[] };
  app.post<Call>('/demo/makers/:name/:operation', async ({ params: { name, operation }, body }, reply) => {
    const run = Object.hasOwn(makersModules, name) ? makersModules[name]?.[operation] : undefined;
    if (!run) return reply.callNotFound();
    try {
      return { result: (await run(...body)) ?? null };
    } catch (error) {
      const { message, code } = error as Error & { code?: string };
      return { failure: { message, code } };
    }
  });
}
