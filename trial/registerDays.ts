import type { SealedDay } from '../demo/day/registerDay.ts';
import { sampleSale } from '../demo/sampleSale.ts';
import type { Till } from './till.ts';
import type { Story } from './trial.ts';
import type { World } from './world.ts';

const OPENING_CENTS = 20000;
/** Longer than any request is on its way: what did not answer by then has arrived or never will. */
const PATIENCE = [61_000, 90_000] as const;

/** What people at the till press, by the title of what they are asked. */
const answers: Readonly<Record<string, string>> = {
  'Offline-Warteschlange': 'Abbrechen',
  'Bargeld nicht gezählt': 'Jetzt zählen',
  'Kasse abschliessen (Z)?': 'Endgültig abschliessen',
  'Offene Bons vorhanden': 'Trotzdem abschliessen',
  Erfolgreich: 'Erneut drucken',
};

/** Reads and answers whatever the register shows, for as long as it lives. */
async function answerQuestions({ register, pause }: Till): Promise<void> {
  for (;;) {
    await pause(3000, 15000);
    const alert = register.useNoticeStore.getState().alerts[0];
    if (!alert) continue;
    const wanted = alert.buttons.find(({ label }) => label === answers[alert.title]);
    register.pressAlertButton(alert.id, wanted ?? alert.buttons[0]);
  }
}

async function sell({ register, shop, pause, signedIn }: Till, clientId: string): Promise<void> {
  const body = { ...sampleSale(shop), clientId };
  for (;;) {
    await signedIn();
    const taken = await register.api.post('/pos/orders', body, { unclearIsNoAnswer: true }).catch(() => null);
    if (taken) return;
    await pause(2000, 40000);
  }
}

/** Takes money out, without leaving the dialog before it is booked. Whoever is interrupted looks into the books first. */
async function skim({ register, shop, pause, signedIn }: Till, note: string): Promise<void> {
  if (shop.cashBook.some(({ reason }) => reason.endsWith(note))) return;
  const book = register.createSkim();
  for (let failed: string | null = note; failed; ) {
    await signedIn();
    failed = await book(500, note);
    // Nobody without the right to do it gets anywhere: somebody else takes over.
    if (failed === 'cash_skim_no_permission') await register.useAuthStore.getState().loginWithPin('sandra', '1111');
    if (failed) await pause(2000, 20000);
  }
}

async function closeDay({ register, pause, world }: Till): Promise<void> {
  const { visit, begin } = register.createDayCloseVisit();
  const leave = begin();
  while (!visit.getState().daySummary) await pause(1000, 10000);
  const { openManualModal, typeCount, applyManual, daySummary } = visit.getState();
  openManualModal();
  typeCount(String((Number(daySummary?.expectedCashCents) - world.between(0, 3) * 100) / 100));
  applyManual();
  const closing = register.handleZReport(visit);
  if (world.chance(0.3)) void register.handleZReport(visit);
  await closing;
  leave();
}

const amountIn = (paper: string, label: string): number =>
  Math.round(Number(new RegExp(`${label}: +\\+?CHF (-?[\\d.]+)`).exec(paper)?.[1]) * 100);

/** What the paper says of a day, beside what the books say. */
function comparePaper(day: SealedDay, paper: string): void {
  const printed = ['Soll \\(erwartet\\)', 'Ist \\(gezählt\\)', 'Differenz'].map((label) => amountIn(paper, label));
  const booked = [day.detail.expectedCashCents, day.cashCountCents, day.differenceCents];
  const revenue = amountIn(paper, 'UMSATZ\nTotal');
  if (revenue !== day.totalRevenueCents || printed.join() !== booked.join())
    throw new Error(`Day ${day.reportNumber} was sealed with ${day.totalRevenueCents} and ${booked}:\n${paper}`);
}

/**
 * Whole days, from the opening cash over a few sales and a skim to the counted close. Whatever happens to the register or
 * its line, no day is closed or opened twice, and what comes out of the printer is what was sealed.
 */
export function registerDays(world: World): Story {
  const days = world.chance(0.3) ? 2 : 1;
  return {
    async live(till) {
      const { shop, register, signedIn, pause } = till;
      const printer = { id: 'p', type: 'network' as const, name: 'Theke', address: 'till', isReceiptPrinter: true };
      register.usePrinterStore.setState({ printers: [printer], selectedPrinter: printer });
      void answerQuestions(till);
      await signedIn();
      register.settleEarlierClose();
      while (shop.sealedDays.length < days) {
        await signedIn();
        const status = await register.useRegisterStatusStore
          .getState()
          .refresh()
          .catch(() => null);
        if (status?.locked) await register.openRegisterWithOpeningCash(OPENING_CENTS).catch(() => {});
        else if (status) {
          const { id } = shop.day;
          for (let sale = world.between(1, 3); sale > 0; sale -= 1) await sell(till, `${id}-${sale}`);
          await skim(till, `Tresor ${id}`);
          await closeDay(till);
        }
        await pause(...PATIENCE);
      }
    },

    check({ shop, printers }) {
      const papers = printers.till.sheets.map(({ lines }) => lines.join('\n'));
      for (const day of shop.sealedDays) {
        if (day.orderCount === 0) throw new Error(`Day ${day.reportNumber} was closed although nothing was sold.`);
        const own = papers.filter((paper) =>
          new RegExp(`Z-Bericht\nBericht Nr\\.: +${day.reportNumber}\n`).test(paper),
        );
        for (const paper of own) comparePaper(day, paper);
        const skims = shop.cashBook.filter(({ reason }) => reason.endsWith(`Tresor ${day.id}`));
        if (skims.length > 1) throw new Error(`${day.id}: money was taken out ${skims.length} times.`);
      }
      const openings = shop.cashBook.filter(({ reason }) => reason === 'Anfangsbestand').length;
      if (openings > shop.sealedDays.length + 1)
        throw new Error(`${openings} openings of ${shop.sealedDays.length} days.`);
    },
  };
}
