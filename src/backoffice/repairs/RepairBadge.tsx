/*
 * Shows a repair's status as a coloured badge with a translated label; a status without an entry
 * in the tone table, such as ACCEPTED, gets the tone 'info'.
 */
import type { ComponentProps } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { JobBadge } from '../jobs/JobBadge.tsx';
import { repairStatusLabel } from './repair.ts';

const TONES: Readonly<Record<string, ComponentProps<typeof JobBadge>['tone']>> = {
  IN_PROGRESS: 'here',
  READY: 'success',
  PICKED_UP: 'neutral',
  CANCELLED: 'danger',
};

export function RepairBadge({ status }: { status: string }) {
  const t = useLanguageStore((state) => state.t);
  return <JobBadge tone={TONES[status] ?? 'info'} text={repairStatusLabel(status, t)} />;
}
