/*
 * First steps in reading what comes from outside: the service's answers, stored texts, frames of devices. Nothing is
 * known of it until it was looked at.
 */

/** Asked of every number in a menu: a pattern would take longer than all the rest of the reading. */
const isId = (name: string): boolean => name === 'id' || name === 'ids' || name.endsWith('Id') || name.endsWith('Ids');

/** Some number what they know, others name it: an id is a text. */
const idOf = (value: unknown): unknown => (typeof value === 'number' ? String(value) : value);

/**
 * Sees to it that ids are texts and no list of records has holes. It changes what it is given, which may be a whole menu:
 * a copy would take longer than reading the text.
 */
export function tidy<Value>(value: Value): Value {
  if (Array.isArray(value)) {
    if (value.includes(null) && value.some(isRecord))
      value.splice(0, value.length, ...value.filter((each) => each !== null));
    for (const each of value) if (typeof each === 'object') tidy(each);
  } else if (value !== null) {
    const fields = value as Record<string, unknown>;
    for (const name in fields) {
      const field = fields[name];
      if (typeof field === 'object') {
        tidy(field);
        if (Array.isArray(field) && typeof field[0] !== 'object' && isId(name)) fields[name] = field.map(idOf);
      } else if (typeof field === 'number' && isId(name)) fields[name] = String(field);
    }
  }
  return value;
}

/** What a text holds as JSON. Fails when it is none. */
export const tidyJson = (text: string): unknown => tidy(JSON.parse(text));

/** What a text holds as JSON; null when it is absent or no JSON. */
export function parsedJson(text: string | null): unknown {
  try {
    return tidyJson(text ?? 'null');
  } catch {
    return null;
  }
}

export type Fields = Readonly<Record<string, unknown>>;

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The fields of a record; none for anything else. */
export const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});

/** The fields of each record in a list. */
export const recordsOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.filter(isRecord) : []);

/** The list that an answer is, or that it holds under one of these names. */
export const listIn = (answer: unknown, ...names: string[]): unknown[] | undefined =>
  [answer, ...names.map((name) => fieldsOf(answer)[name])].find(Array.isArray);

/** The records of a list that have an id; nobody could do anything with the others. */
export const withIds = <Item extends { id: string }>(list: unknown): Item[] =>
  Array.isArray(list) ? list.filter((item) => typeof item?.id === 'string') : [];

/** The value as text; nothing counts as empty, and so does what could not be read as text. */
export const textOf = (value: unknown): string => (typeof value === 'object' ? '' : String(value ?? '').trim());

/** The value as it stands, as text; null without any. */
export const textOrNull = (value: unknown): string | null => String(value ?? '') || null;

/** A text that is not empty; null for anything else. */
export const filledText = (value: unknown): string | null => (typeof value === 'string' && value ? value : null);

/** A record of which only texts, numbers and yes or no are read: whatever else a field holds could not be shown. */
export const withPlainFields = <Item extends object>(record: Item): Item =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => typeof value !== 'object')) as Item;

/** What the plain fields of a record hold: the compiler asks for each of them. */
export type FieldKinds<Item> = {
  readonly [Name in keyof Item as NonNullable<Item[Name]> extends string | number ? Name : never]-?: NonNullable<
    Item[Name]
  > extends string
    ? 'string'
    : 'number';
};

function asKind(value: unknown, kind: string): string | number | null {
  if (typeof value === 'object') return null;
  if (kind === 'string') return String(value);
  const number = typeof value === 'string' && value.trim() ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : null;
}

/**
 * The record with a text where one is shown and a number where one is reckoned with, or null where what came is neither: it
 * would take down a screen, or stand there as "NaN". One that is as it should be is not copied.
 */
export function withKinds<Item extends object>(record: Item, kinds: FieldKinds<Item>): Item {
  const sent = record as Fields;
  let read: Record<string, unknown> | undefined;
  for (const name in sent) {
    const value = sent[name];
    const kind = (kinds as Fields)[name];
    if (typeof kind !== 'string' || value == null || typeof value === kind) continue;
    read ??= { ...sent };
    read[name] = asKind(value, kind);
  }
  return (read as Item | undefined) ?? record;
}

/** A record within another one; null for anything else. */
export const partOf = <Part extends object>(
  part: Part | null | undefined,
  kinds: FieldKinds<Part>,
): Part | null | undefined => part && (isRecord(part) ? withKinds(part as Part, kinds) : null);
