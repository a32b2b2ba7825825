/*
 * First steps in reading what comes from outside: the service's answers, stored texts, frames of devices. Nothing is
 * known of it until it was looked at.
 */

const isId = (name: string): boolean => /^ids?$|Ids?$/.test(name);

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

/** The value as text; nothing counts as empty. */
export const textOf = (value: unknown): string => String(value ?? '').trim();

/** The value as it stands, as text; null without any. */
export const textOrNull = (value: unknown): string | null => String(value ?? '') || null;

/** A text that is not empty; null for anything else. */
export const filledText = (value: unknown): string | null => (typeof value === 'string' && value ? value : null);

/** A record of which only texts, numbers and yes or no are read: whatever else a field holds could not be shown. */
export const withPlainFields = <Item extends object>(record: Item): Item =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => typeof value !== 'object')) as Item;

/** The record with a text, or nothing, under these names: anything else there would take down the screen that shows it. */
export function withTexts<Item extends object>(record: Item, names: readonly string[]): Item {
  const fields = fieldsOf(record);
  const wrong = names.filter((name) => typeof (fields[name] ?? '') !== 'string');
  const texts = wrong.map((name) => [name, typeof fields[name] === 'object' ? null : String(fields[name])]);
  return texts.length ? { ...record, ...Object.fromEntries(texts) } : record;
}
