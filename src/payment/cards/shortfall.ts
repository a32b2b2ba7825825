import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { warning } from '../../terminals/warning.ts';
import type { Charge } from './charge.ts';

/** Says that a terminal has charged less than it was asked to. */
export function tellShortfall({ cents, isPart }: Charge, chargedCents: number): void {
  const { t } = useLanguageStore.getState();
  const key = isPart ? 'worldline_amount_shortfall_split_message' : 'worldline_amount_shortfall_message';
  const [requested, charged, diff] = [cents, chargedCents, cents - chargedCents].map(formatFrancs);
  showAlert(
    warning(t('worldline_amount_shortfall_title')),
    t(key, { requested: requested ?? '', charged: charged ?? '', diff: diff ?? '' }),
  );
}
