import { type ComponentProps, useState } from 'react';
import { Button } from './Button.tsx';

interface Props extends Omit<ComponentProps<typeof Button>, 'busy' | 'onPress'> {
  /** Never fails: it tells by itself what went wrong. */
  work: () => Promise<unknown>;
}

/** A button that shows how long its work takes, and starts it once at a time. */
export function WorkButton({ work, ...button }: Props) {
  const [busy, setBusy] = useState(false);
  const start = () => {
    setBusy(true);
    void work().finally(() => setBusy(false));
  };
  return <Button {...button} busy={busy} onPress={start} />;
}
