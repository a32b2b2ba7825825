/*
 * Shows the status of a special order as a badge, with tone and text both looked up from that
 * string.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { JobBadge } from '../jobs/JobBadge.tsx';
import { specialOrderStateText, specialOrderStateTone } from './specialOrder.ts';

export function SpecialOrderBadge({ status }: { status: string }) {
  const t = useLanguageStore((state) => state.t);
  return <JobBadge tone={specialOrderStateTone(status)} text={specialOrderStateText(status, t)} />;
}
