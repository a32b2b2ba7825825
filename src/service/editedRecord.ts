const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

/**
 * A record that a form changes, and perhaps another register too. The service takes it whole, so what nobody has typed here goes
 * out as it is by now. `shown` is what the form began with; null for a record that was made in it, of which all was typed.
 */
export function editedRecord<Body extends object>(shown: Body | null) {
  /** With what the form has tried to save since: whoever goes back to what it began with means it. */
  let known = [shown];

  return async <Answer>(
    typed: Body,
    readNow: () => Promise<Body | undefined>,
    send: (body: Body) => Promise<Answer>,
  ): Promise<Answer> => {
    const now = known.includes(null) ? undefined : await readNow();
    const isTyped = (name: string) =>
      known.some((body) => !isSame(body?.[name as keyof Body], typed[name as keyof Body]));
    const untouched = Object.entries(now ?? {}).filter(([name]) => !isTyped(name));
    known.push(typed);
    const answer = await send({ ...typed, ...Object.fromEntries(untouched) });
    known = [typed];
    return answer;
  };
}
