import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Loaded } from '../service/loadedList.ts';
import { NotLoaded } from '../ui/lists/NotLoaded.tsx';
import { Spinner } from '../ui/Spinner.tsx';

interface Props<Item> {
  loaded: Loaded<Item>;
  icon: LucideIcon;
  onRetry: () => void;
  children: (items: readonly Item[]) => ReactNode;
}

/** A list once it is there. */
export function WhenLoaded<Item>({ loaded: { items, failed }, icon, onRetry, children }: Props<Item>) {
  if (items) return children(items);
  return failed ? <NotLoaded icon={icon} onRetry={onRetry} /> : <Spinner large />;
}
