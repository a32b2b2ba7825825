const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

interface Named {
  name: string;
}

/** A list whose entries can be told apart by their names. */
const isNamedList = (value: unknown): value is Named[] =>
  Array.isArray(value) && new Set(value.map((entry) => entry?.name)).size === value.length && !!value[0]?.name;

/** A list in which each entry counts by itself: what nobody has typed here is as others have left it. */
function withOthersEntries(known: Named[][], typed: Named[], now: Named[]): Named[] {
  const find = (list: Named[], { name }: Named) => list.find((entry) => entry.name === name);
  const isShown = (entry: Named) => [...known, typed].some((list) => find(list, entry));
  return [
    ...typed.flatMap((entry) =>
      known.every((list) => isSame(find(list, entry), entry)) ? (find(now, entry) ?? []) : entry,
    ),
    ...now.filter((entry) => !isShown(entry)),
  ];
}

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
    const others = Object.entries(now ?? {}).flatMap(([name, value]) => {
      if (!isTyped(name)) return [[name, value]];
      const [list, ...lists]: unknown[] = [typed, ...known].map((body) => body?.[name as keyof Body]);
      if (!isNamedList(value) || !isNamedList(list) || !lists.every(isNamedList)) return [];
      return [[name, withOthersEntries(lists, list, value)]];
    });
    known.push(typed);
    const answer = await send({ ...typed, ...Object.fromEntries(others) });
    known = [typed];
    return answer;
  };
}
