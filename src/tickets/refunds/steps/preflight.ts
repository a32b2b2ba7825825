import { filledText, textOf } from '../../../platform/outsideData.ts';
import { storage } from '../../../platform/storage.ts';
import { loadNexiConfig } from '../../../terminals/nexi/nexiConfig.ts';
import { isTimAvailable } from '../../../terminals/worldline/timTerminal.ts';
import { isSumUpRefundStep } from '../refundLegs.ts';
import type { CardRefundStep } from '../refundPlan.ts';
import type { CardRefundRun } from './cardStep.ts';

/**
 * Finds the terminals for all steps, so that no refund stops half-way for want of one. Answers the key of the text that
 * says what is missing.
 */
export async function missingForSteps(steps: readonly CardRefundStep[], run: CardRefundRun): Promise<string | null> {
  for (const step of steps) {
    const { way, provider } = step;
    if (way === 'unknown') return 'refund_card_way_unknown';
    if (way === 'external') continue;
    if (isSumUpRefundStep(step)) {
      if (!run.planned) return 'refund_sumup_server_old';
    } else if (provider === 'postfinance') {
      if (!/^\d+$/.test(textOf(step.terminalRef))) return 'refund_pf_no_tx_id';
    } else if (provider === 'nexi') {
      run.nexi ??= (await loadNexiConfig()) ?? undefined;
      if (!run.nexi) return 'nexi_not_configured';
    } else {
      if (!isTimAvailable()) return 'refund_tim_module_missing';
      run.worldline ??= filledText((await storage.get('wordline_terminal_ip').catch(() => null))?.trim()) ?? undefined;
      if (!run.worldline) return 'refund_tim_not_configured';
    }
  }
  return null;
}
