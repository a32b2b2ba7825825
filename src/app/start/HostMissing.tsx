/*
 * Shows a banner for as long as the host store says that the host is missing. The banner is drawn
 * through a portal into an element of its own, which keepLifted handles while it is mounted.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useHostStore } from '../../platform/host.ts';
import { Banner } from '../../ui/Banner.tsx';
import { keepLifted } from '../../ui/dialogs/dialogStack.ts';
import style from './HostMissing.module.css';
import { startTexts } from './startTexts.ts';

/** Says over everything, also over dialogs and before the register is there, that nothing works and what helps. */
export function HostMissing() {
  const isMissing = useHostStore((state) => state.isMissing);
  return isMissing && <MissingBanner />;
}

function MissingBanner() {
  // React calls createRegion for the first render and keeps the element, so the portal's target
  // stays the same.
  const [region] = useState(createRegion);
  const [language, setLanguage] = useState(document.documentElement.lang);
  // A layout effect runs before the browser paints, so the banner and the class on the root
  // element appear together.
  useLayoutEffect(() => {
    const takeAway = keepLifted(region);
    document.documentElement.classList.add(`${style.missing}`);
    return () => {
      document.documentElement.classList.remove(`${style.missing}`);
      takeAway();
    };
  }, [region]);
  // React does not notice a change of the lang attribute, so an observer copies it into state and
  // the text follows.
  useEffect(() => {
    const watch = new MutationObserver(() => setLanguage(document.documentElement.lang));
    watch.observe(document.documentElement, { attributeFilter: ['lang'] });
    return () => watch.disconnect();
  }, []);
  return createPortal(<Banner text={startTexts(language).hostMissing} />, region);
}

function createRegion(): HTMLElement {
  const region = document.createElement('div');
  // A manual popover is not closed by Escape or by a press outside it.
  region.popover = 'manual';
  region.role = 'alert';
  region.className = style.region ?? '';
  return region;
}
