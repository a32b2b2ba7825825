import { expect, type Page } from '@playwright/test';
import { smallTargets } from './touchable.ts';

/**
 * Texts of the topmost dialog, or of the screen where there is none, of which somebody can read only a part: cut at an
 * edge that does not scroll, covered by something else, or in the middle of a word. Names may end in "…".
 */
function unreadableTexts(): string[] {
  const shown = (element: Element) => element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  const root = [...document.querySelectorAll('dialog:is(:modal, :popover-open)')].filter(shown).at(-1) ?? document.body;
  const isOpaque = (element: Element) => {
    const { backgroundColor, backgroundImage } = getComputedStyle(element);
    return (
      element instanceof HTMLImageElement || backgroundImage !== 'none' || !/, 0\)$|^transparent$/.test(backgroundColor)
    );
  };

  /** What is left of a line of text within all that cuts it off; null where one can scroll to it. */
  function visiblePart(line: DOMRect, from: Element) {
    let { left, right, top, bottom } = line;
    for (let box: Element | null = from; box; box = box === root ? null : box.parentElement) {
      const { overflowX, overflowY, display, position } = getComputedStyle(box);
      if (display === 'inline' || display === 'contents') continue;
      const edge = box.getBoundingClientRect();
      if (/auto|scroll/.test(overflowX + overflowY)) {
        if (top < edge.top || bottom > edge.bottom || left < edge.left || right > edge.right) return null;
        continue;
      }
      if (overflowX !== 'visible') [left, right] = [Math.max(left, edge.left), Math.min(right, edge.right)];
      if (overflowY !== 'visible') [top, bottom] = [Math.max(top, edge.top), Math.min(bottom, edge.bottom)];
      if (position === 'fixed') break; // nothing around it cuts it off
    }
    return { left, right, top, bottom };
  }

  function isReadable(line: DOMRect, element: Element): boolean {
    const part = visiblePart(line, element);
    if (!part) return true;
    const { left, right, top, bottom } = part;
    if (right - left < line.width - 2 || bottom - top < line.height * 0.7) return false;
    if (left < -1 || right > innerWidth + 1) return false;
    if (getComputedStyle(element).pointerEvents === 'none') return true; // not among what lies at a point
    const [x, y] = [(left + right) / 2, (top + bottom) / 2];
    const above = document.elementsFromPoint(x, y);
    const covering = above.slice(
      0,
      above.findIndex((one) => one.contains(element)),
    );
    // A button whose touch area reaches over the whole row covers nothing.
    const liesThere = (one: Element) => {
      const edge = one.getBoundingClientRect();
      return x > edge.left && x < edge.right && y > edge.top && y < edge.bottom;
    };
    // What has scrolled behind something that stays can be brought into sight.
    const stays = (one: Element) => getComputedStyle(one).position === 'sticky';
    return !covering.some((one) => !element.contains(one) && isOpaque(one) && liesThere(one) && !stays(one));
  }

  /** "E-" at the end of a line and "Mail" on the next. */
  function fallsApart(text: Node): boolean {
    const range = document.createRange();
    return [...(text.textContent ?? '').matchAll(/(?<!\p{L})\p{L}-\p{L}+/gu)].some(({ index, 0: word }) => {
      range.setStart(text, index);
      range.setEnd(text, index + word.length);
      const [first, ...more] = range.getClientRects();
      return more.some(({ top }) => first && top >= first.bottom - 2);
    });
  }

  const found: string[] = [];
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    const element = text.parentElement;
    if (!element || !text.textContent?.trim() || !shown(element)) continue;
    const range = document.createRange();
    range.selectNodeContents(text);
    // What only screen readers are told has no size.
    const lines = [...range.getClientRects()].filter(({ width, height }) => width > 1 && height > 1);
    const { clipPath, textOverflow } = getComputedStyle(element);
    if (clipPath !== 'none' || textOverflow === 'ellipsis') continue;
    if (fallsApart(text) || !lines.every((line) => isReadable(line, element))) found.push(text.textContent.trim());
  }
  const ruler = document.createElement('span');
  document.body.append(ruler);
  for (const input of root.querySelectorAll<HTMLInputElement>('input[placeholder]')) {
    const { fontFamily, fontSize, letterSpacing, wordSpacing, paddingLeft, paddingRight } = getComputedStyle(input);
    const { fontWeight, fontStretch } = getComputedStyle(input, '::placeholder');
    const like = { fontFamily, fontSize, fontWeight, fontStretch, letterSpacing, wordSpacing };
    Object.assign(ruler.style, like, { position: 'fixed', whiteSpace: 'pre' });
    ruler.textContent = input.placeholder;
    const room = input.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    if (shown(input) && !input.value && ruler.offsetWidth > room + 2) found.push(input.placeholder);
  }
  ruler.remove();
  return found;
}

/** One look finds all that is wrong. */
const { poll } = expect.configure({ soft: true });

/** Looks at what is open now: all of it can be read, and a finger meets what is tapped. */
export async function expectReadable(page: Page, name: string): Promise<void> {
  await page.waitForTimeout(250); // what it shows may still be on its way
  for (const faults of [unreadableTexts, smallTargets]) {
    const look = async () => `${name}: ${(await page.evaluate(faults)).join(' | ')}`;
    await poll(look, { timeout: 3000 }).toBe(`${name}: `);
  }
}
