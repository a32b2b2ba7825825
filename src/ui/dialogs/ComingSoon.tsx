import { useEffect, useEffectEvent } from 'react';
import { showComingSoon } from '../../i18n/comingSoon.ts';

interface Props {
  visible: boolean;
  titleKey: string;
  onClose: () => void;
}

/** In place of a dialog that is not built yet: says so and closes at once. */
export function ComingSoon({ visible, titleKey, onClose }: Props) {
  const refuse = useEffectEvent(() => {
    showComingSoon(titleKey);
    onClose();
  });
  useEffect(() => {
    if (visible) refuse();
  }, [visible]);
  return null;
}
