import { useEffect } from 'react';
import { POSScreen } from '../selling/POSScreen.tsx';
import { comesLater, fetchLaterViews, useLaterView } from '../ui/laterViews.ts';
import { Spinner } from '../ui/Spinner.tsx';

interface Props {
  name: string;
  onNavigate: (screen: string) => void;
}

const otherScreen = comesLater(async () => (await import('./OtherScreen.tsx')).OtherScreen);

/** The screen of this name. The register opens on the selling screen; all others come after it. */
export function ActiveScreen({ name, onNavigate }: Props) {
  const OtherScreen = useLaterView(otherScreen);
  const isOther = name !== 'POS';
  useEffect(() => {
    if (isOther) fetchLaterViews();
  }, [isOther]);
  if (!isOther) return <POSScreen />;
  return OtherScreen ? <OtherScreen name={name} onNavigate={onNavigate} /> : <Spinner large />;
}
