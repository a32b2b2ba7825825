/**
 * Builds HTML texts through a template tag that escapes the strings put into it. An object of this
 * type counts as finished markup and goes out unchanged, so the result of one template can stand
 * inside another without being escaped twice. The page function sets a title and such content into
 * a whole document with the stylesheet, and can add a script that renews the live parts in the
 * browser.
 */
export interface Html {
  html: string;
}

type Content = Html | string | number | false | undefined | Content[];

/**
 * The single quote is not among them, so attribute values in a template have to stand in double
 * quotes.
 */
const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

const write = (content: Content): string => {
  if (Array.isArray(content)) return content.map(write).join('');
  if (typeof content === 'object') return content.html;
  // Zero is written as a digit, while false, undefined and an empty string leave nothing, which
  // allows a condition with && inside a template. All letters are replaced in one pass, so the &
  // of a new &lt; is not escaped again.
  return String(content || content === 0 ? content : '').replace(/[&<>"]/g, (letter) => escapes[letter] ?? letter);
};

/** Markup with values in it; texts are escaped. */
export const html = (texts: TemplateStringsArray, ...values: Content[]): Html => ({
  html: String.raw({ raw: texts }, ...values.map(write)),
});

/**
 * 1250 gives 12.50 and 5 gives 0.05, without a currency.
 */
export const francs = (cents: number): string => (cents / 100).toFixed(2);

const style = `
:root { color-scheme: light dark; --edge: #8884; --ink: #c2410c; }
body { font: 16px/1.45 system-ui, sans-serif; margin: 0 auto; padding: 24px; max-width: 1240px; }
h1 { font-size: 28px; margin: 0 0 16px; } h2 { font-size: 17px; margin: 0 0 12px; }
main { display: grid; grid-template-columns: repeat(auto-fit, minmax(340px, 1fr)); gap: 16px; align-items: start; }
section { border: 1px solid var(--edge); border-radius: 12px; padding: 16px; overflow-x: auto; }
section.wide { grid-column: 1 / -1; }
table { border-collapse: collapse; width: 100%; } td, th { padding: 5px 8px 5px 0; text-align: left; vertical-align: top; }
tr + tr td { border-top: 1px solid var(--edge); } .cents { text-align: right; font-variant-numeric: tabular-nums; }
form { display: flex; flex-wrap: wrap; gap: 8px; } button, select, input { font: inherit; min-height: 44px; border-radius: 8px;
  border: 1px solid var(--edge); padding: 0 14px; background: #8881; color: inherit; } button { cursor: pointer; }
button:hover { border-color: var(--ink); } .staff { display: flex; flex-wrap: wrap; gap: 12px; } .staff img { border-radius: 50%; }
figure { margin: 0; text-align: center; } small { opacity: .7; } .total { font-size: 28px; font-weight: 700; text-align: right; }
.on { color: var(--ink); font-weight: 600; }`;

/** Renews the parts of a page that are marked as live, and leaves the rest alone. */
const renew = (everySeconds: number) =>
  html`<script>${{
    html: `setInterval(async () => {
  const fresh = new DOMParser().parseFromString(await (await fetch(location)).text(), 'text/html');
  const parts = fresh.querySelectorAll('[data-live]'); // each one leaves that page as it comes into this one
  document.querySelectorAll('[data-live]').forEach((old, at) => {
    const next = parts[at];
    if (next && next.innerHTML !== old.innerHTML) old.replaceWith(next);
  });
}, ${everySeconds * 1000});`,
  }}</script>`;

/**
 * With renewSeconds at 5 the script loads the same address every 5000 ms. It pairs old and new
 * live parts by their position, so a page has to keep their number and order from one load to the
 * next.
 */
export const page = (title: string, content: Html, renewSeconds?: number): string =>
  html`<!doctype html><html lang="de"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${title}</title><style>${{ html: style }}</style><body>${content}${renewSeconds && renew(renewSeconds)}</body></html>`
    .html;
