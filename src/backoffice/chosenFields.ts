/**
 * What stands in a form once a customer or a piece was chosen for it: what is not known of the choice stays as it was typed,
 * but nothing stays that the one chosen before has brought along.
 */
export function withChosen<Name extends string>(
  typed: Readonly<Record<NoInfer<Name>, string>>,
  chosen: Readonly<Record<Name, string>>,
  before?: Readonly<Record<NoInfer<Name>, string>>,
): Record<Name, string> {
  const names = Object.keys(chosen) as Name[];
  const textOf = (name: Name): string => chosen[name] || (typed[name] === before?.[name] ? '' : typed[name]);
  return Object.fromEntries(names.map((name) => [name, textOf(name)])) as Record<Name, string>;
}
