import { api, type UnreadAnswer } from './api.ts';

/**
 * For a list that is asked for every few seconds and is mostly as it was: then it is not read anew, and the answer is the
 * same list as before. Hundreds of orders would else hold up the screen each time.
 */
export function repeatedList<List>(read: (answer: unknown) => List, timeout?: number): (path: string) => Promise<List> {
  let last: { text: string; list: List } | undefined;
  return async (path) => {
    const { data } = await api.get<UnreadAnswer>(path, { unread: true, ...(timeout && { timeout }) });
    const text = await data.text();
    if (text !== last?.text) last = { text, list: read(await data.read()) };
    return last.list;
  };
}
