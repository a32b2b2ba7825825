import { useEffect, useRef } from 'react';
import { useAuthStore } from '../session/authStore.ts';
import { comesLater, useLaterView } from '../ui/laterViews.ts';
import { SupportCallBoundary } from './SupportCallBoundary.tsx';
import { useSupportCallStore } from './supportCallStore.ts';
import { mustHangUp } from './voice/callRules.ts';

const supportCallCard = comesLater(async () => (await import('./card/SupportCallCard.tsx')).SupportCallCard);

interface Props {
  /** The name of the active screen, for whoever takes the call. */
  screen: string;
}

/** Shows the support call over the active screen while it is open, for as long as the same person stands there. */
export function SupportCallHost({ screen }: Props) {
  const SupportCallCard = useLaterView(supportCallCard);
  const { open, closeCall } = useSupportCallStore();
  const userId = useAuthStore(({ user }) => user?.id ?? null);
  // The overlay covers the card while the service is still being asked to lock the register.
  const locked = useAuthStore(({ isLocked, isLocking }) => isLocked || isLocking);
  const hangUpSnapshot = useRef<{ userId: string | null; locked: boolean } | null>(null);
  if (!open) hangUpSnapshot.current = null;
  else hangUpSnapshot.current ??= { userId, locked: false };

  useEffect(() => {
    if (open && mustHangUp(hangUpSnapshot.current, { userId, locked })) closeCall();
  }, [open, userId, locked, closeCall]);
  useEffect(() => closeCall, [closeCall]);

  if (!open || !SupportCallCard) return null;
  return (
    <SupportCallBoundary onClose={closeCall}>
      <SupportCallCard onClose={closeCall} screen={screen} />
    </SupportCallBoundary>
  );
}
