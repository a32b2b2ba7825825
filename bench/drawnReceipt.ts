/*
 * Measures receipts printed as images, in a slow browser. `drawing` gives the rows of a receipt to
 * the built page's worker and compares the time with what the paper needs to pass the printer.
 * `holdUp` then sells as many lines in the same page and looks for the longest stretch without a
 * free turn during printing. `drawing` opens the page and `holdUp` closes it, so they have to run
 * in this order, and `dist/page` has to be built beforehand.
 */
import { readdirSync } from 'node:fs';
import { readEscpos } from '../demo/printer/escpos.ts';
import { typePin } from '../journeys/shop.ts';
import { fromBase64 } from '../src/platform/bytes.ts';
import { RENDER_WIDTH } from '../src/printing/bitmap/drawnRows.ts';
import { parseForRender } from '../src/printing/bitmap/parseForRender.ts';
import { getRenderMarks } from '../src/printing/escposBuilder.ts';
import { type Figure, ONE_FRAME } from './figure.ts';
import { enlarge, scanProducts } from './manyProducts.ts';
import { buildOurs, LINES } from './receipt.ts';
import { openSlowPage } from './slowPage.ts';

const DOTS_PER_MM = 8;
const MM_PER_SECOND = 150;

let slow: Awaited<ReturnType<typeof openSlowPage>>;
/**
 * Written by each `draw` and read by the peer, which therefore answers for the receipt drawn last
 * and needs a run before it.
 */
let paperMs = 0;

/** What the page hands to its drawing worker for this receipt. */
function drawingJobs(): string[] {
  const bytes = buildOurs();
  const segments = parseForRender(bytes, getRenderMarks(bytes)) ?? [];
  // Segments of other kinds give no job, and neither does a receipt for which the parser answers
  // nothing.
  return segments.flatMap((segment) =>
    segment.kind === 'rows' ? [JSON.stringify({ width: RENDER_WIDTH, rows: segment.rows })] : [],
  );
}

/** Lets the built page's worker draw the receipt; answers the time it took. */
async function draw(): Promise<number> {
  // Found by the beginning of its name, so that the rest of the file name may differ from build to
  // build.
  const worker = readdirSync('dist/page/assets').find((name) => name.startsWith('drawingWorker'));
  const { ms, images } = await slow.page.evaluate(
    async ({ url, jobs }) => {
      const kept = window as unknown as { drawing?: Worker };
      // Stays on the window, so only the first run starts the worker and later ones find it ready.
      kept.drawing ??= new Worker(url, { type: 'module' });
      const { drawing } = kept;
      const start = performance.now();
      const images: string[] = [];
      for (const json of jobs) {
        drawing.postMessage({ id: 1, json });
        // The jobs go one by one, because they share the id 1 and a single handler. Setting the
        // handler after posting loses nothing: the answer can only arrive in a later turn.
        images.push(await new Promise((resolve) => (drawing.onmessage = ({ data }) => resolve(data.base64))));
      }
      return { ms: performance.now() - start, images };
    },
    { url: `/assets/${worker}`, jobs: drawingJobs() },
  );
  const commands = images.flatMap((image) => readEscpos(fromBase64(image)));
  // Adds up the heights of the images alone. 600 dots, for instance, are 75 mm of paper, which
  // take half a second, so `paperMs` becomes 500.
  const dots = commands.reduce((sum, command) => sum + (command.does === 'image' ? command.height : 0), 0);
  paperMs = (dots / DOTS_PER_MM / MM_PER_SECOND) * 1000;
  return ms;
}

/** Sells as many lines, and goes to the receipt. */
async function sell(): Promise<void> {
  const { page } = slow;
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: /^Buttergipfel 0/ }).waitFor();
  await scanProducts(page, LINES);
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
}

/** The longest time for which the page takes no tap from the press on "Drucken" until the receipt is out. */
async function printReceipt(): Promise<number> {
  const key = await slow.page.getByRole('button', { name: /Drucken$/ }).elementHandle();
  return slow.page.evaluate(async (button) => {
    (button as HTMLElement).click();
    // Messages come back without the least delay that browsers put on nested timeouts, so a long
    // gap between two of them means that the page was busy.
    const { port1, port2 } = new MessageChannel();
    let longest = 0;
    // The first condition gets the loop going even if the key does not show itself busy yet; after
    // that it lasts as long as `ariaBusy` is set.
    for (let last = performance.now(); longest === 0 || button?.ariaBusy; last = performance.now()) {
      port2.postMessage(null);
      await new Promise((next) => (port1.onmessage = next));
      longest = Math.max(longest, performance.now() - last);
    }
    return longest;
  }, key);
}

export const drawing: Figure = {
  name: `Drawing a receipt of ${LINES} lines as an image`,
  prepare: async () => {
    slow = await openSlowPage({ pos_locationId: 'sonnegg', printer_render_modes_v1: '{}' });
    // Spread over 25 categories that makes 4 products in each, enough for 40 different lines. It
    // has to happen before the page loads the menu.
    slow.service.shop.menu = enlarge(slow.service.shop.menu, 100);
    await slow.page.goto('/');
  },
  run: draw,
  runs: 20,
  peer: { name: `the time its paper needs at ${MM_PER_SECOND} mm/s`, run: () => paperMs },
};

export const holdUp: Figure = {
  name: 'The longest hold-up of the page while it prints such a receipt, in a slow browser',
  prepare: sell,
  run: printReceipt,
  runs: 10,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
