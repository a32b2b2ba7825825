/*
 * The terminal's messages are read by their text, not as a tree. Where a name stands more than once, the first one counts.
 */

export const escapeXml = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;');

/** "&amp;" comes last, or "&amp;lt;" would become a tag. */
const unescapeXml = (text: string): string =>
  text
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replaceAll('&apos;', "'")
    .replaceAll('&amp;', '&');

/** The name of the root element; empty when there is none. */
export const rootTag = (message: string): string => /<([A-Za-z][\w-]*)/.exec(message)?.[1] ?? '';

/** The first attribute of this name anywhere in the text. */
export function attributeOf(text: string, name: string): string | undefined {
  const found = new RegExp(`(?<![\\w:.-])${name}\\s*=\\s*"([^"]*)"`).exec(text)?.[1];
  return found === undefined ? undefined : unescapeXml(found);
}

/** The first start tag of an element, from which its attributes are read. */
export const startTag = (message: string, element: string): string | undefined =>
  new RegExp(`<${element}(?=[\\s/>])(?:"[^"]*"|[^">])*>`).exec(message)?.[0];

/** The texts of all elements of this name that have an end tag. */
export const elementTexts = (message: string, element: string): string[] =>
  [...message.matchAll(new RegExp(`<${element}(?:\\s(?:"[^"]*"|[^">])*)?(?<!/)>([^<]*)</${element}\\s*>`, 'g'))].map(
    ([, text = '']) => unescapeXml(text),
  );

export const elementText = (message: string, element: string): string | undefined =>
  elementTexts(message, element)[0]?.trim();

/** Francs as text in Rappen; undefined when it is no number. */
export function readCents(francs: string | undefined): number | undefined {
  if (!francs?.trim()) return undefined;
  const cents = Math.round(Number(francs.trim().replace(',', '.')) * 100);
  return Number.isFinite(cents) ? cents : undefined;
}
