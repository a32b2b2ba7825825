import { typePin } from '../journeys/shop.ts';
import { type Figure, ONE_FRAME } from './figure.ts';
import { openSlowPage } from './slowPage.ts';

let slow: Awaited<ReturnType<typeof openSlowPage>>;

/** From the answer's last byte until its figures are laid out. They are asked for anew by changing the branch. */
const drawingTime = (): Promise<number> =>
  slow.page.evaluate(async () => {
    const reports = document.querySelector('section[aria-label="Berichte"]');
    const branches = reports?.querySelectorAll<HTMLElement>('fieldset:last-of-type button[aria-pressed="false"]');
    performance.clearResourceTimings();
    const isLoading = () => Boolean(reports?.querySelector('[role="status"]'));
    const drawnAt = new Promise<number>((resolve) => {
      let wasLoading = false;
      const watch = new MutationObserver(() => {
        if (isLoading()) wasLoading = true;
        else if (wasLoading) {
          watch.disconnect();
          document.body.getBoundingClientRect();
          resolve(performance.now());
        }
      });
      watch.observe(document.body, { subtree: true, childList: true });
    });
    [...(branches ?? [])].at(-1)?.click();
    const end = await drawnAt;
    // The browser notes a request a little after its answer was read.
    await new Promise((later) => setTimeout(later, 100));
    const [answer] = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/reports/summary'));
    return end - (answer as PerformanceResourceTiming).responseEnd;
  });

export const yearOfReports: Figure = {
  name: 'A year of business figures, from the answer to the drawn screen, in a slow browser',
  prepare: async () => {
    slow = await openSlowPage();
    const { page } = slow;
    await page.goto('/');
    await page.getByRole('button', { name: 'Velnora', exact: true }).dispatchEvent('click');
    await page.getByRole('button', { name: 'Sandra Keller' }).click();
    await typePin(page, '1111');
    await page.getByRole('button', { name: 'Rapporte' }).click();
    await page.getByRole('tab', { name: 'Berichte' }).click();
    await page.getByRole('button', { name: 'Eigenes Datum' }).click();
    const lastYear = new Date().getFullYear() - 1;
    await page.getByRole('textbox', { name: 'Von' }).fill(`1.1.${lastYear}`);
    await page.getByRole('textbox', { name: 'Bis' }).fill(`31.12.${lastYear}`);
    await page.getByRole('button', { name: 'Anwenden' }).click();
    await page.getByText('1.1.', { exact: true }).waitFor();
  },
  run: drawingTime,
  runs: 10,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
