/**
 * What is tapped in the topmost dialog, or on the screen where there is none, and gives a finger less than 44 px. What
 * reaches the finger counts, whatever is drawn.
 */
export function smallTargets(): string[] {
  const LEAST = 43; // half a pixel may be lost at each edge
  const shown = (element: Element) => element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  const root = [...document.querySelectorAll('dialog:is(:modal, :popover-open)')].filter(shown).at(-1) ?? document.body;

  /** Cut off by what scrolls: one can bring all of it into sight. */
  const isCut = (element: Element) => {
    const { left, right, top, bottom } = element.getBoundingClientRect();
    for (let box = element.parentElement; box; box = box.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(box);
      const edge = box.getBoundingClientRect();
      const isOutside = left < edge.left || right > edge.right || top < edge.top || bottom > edge.bottom;
      if (isOutside && /auto|scroll/.test(overflowX + overflowY)) return true;
    }
    return bottom > innerHeight;
  };

  const found: string[] = [];
  for (const element of root.querySelectorAll<HTMLButtonElement | HTMLInputElement>(
    'button, a, input, select, textarea',
  )) {
    if (element.disabled || !shown(element) || isCut(element)) continue;
    const { left, top, width, height } = element.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    const meets = (right: number, down: number) => {
      const hit = document.elementFromPoint(x + right, y + down);
      return !!hit && (element.contains(hit) || hit.closest('label')?.control === element);
    };
    if (!meets(0, 0)) continue; // covered
    const reach = (right: number, down: number) => {
      let length = 0;
      while (length < LEAST && meets(right * (length + 0.5), down * (length + 0.5))) length += 0.5;
      return length;
    };
    const size = [reach(-1, 0) + reach(1, 0), reach(0, -1) + reach(0, 1)];
    if (Math.min(...size) < LEAST) found.push(`${element.ariaLabel ?? element.textContent} (${size.join(' × ')})`);
  }
  return found;
}
