import { useEffect, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useHostStore } from '../../platform/host.ts';
import { Banner } from '../../ui/Banner.tsx';
import { keepLifted } from '../../ui/dialogs/dialogStack.ts';
import style from './HostMissing.module.css';

/** They come with the page: without its host none can be fetched. */
const texts: Record<string, string> = {
  de: 'Das Kassenprogramm auf diesem Gerät läuft nicht: Buchen und Drucken geht nicht. Bitte das Gerät neu starten.',
  en: 'The register program on this device is not running: nothing can be booked or printed. Please restart the device.',
  fr: "Le programme de caisse ne tourne plus sur cet appareil : rien ne peut être encaissé ni imprimé. Veuillez redémarrer l'appareil.",
  it: 'Il programma di cassa su questo dispositivo non è in funzione: non si può incassare né stampare. Riavviare il dispositivo.',
  tr: 'Bu cihazdaki kasa programı çalışmıyor: kayıt ve yazdırma yapılamıyor. Lütfen cihazı yeniden başlatın.',
};

/** Says over everything, also over dialogs and before the register is there, that nothing works and what helps. */
export function HostMissing() {
  const isMissing = useHostStore((state) => state.isMissing);
  return isMissing && <MissingBanner />;
}

function MissingBanner() {
  const [region] = useState(createRegion);
  const [language, setLanguage] = useState(document.documentElement.lang);
  useLayoutEffect(() => keepLifted(region), [region]);
  useEffect(() => {
    const watch = new MutationObserver(() => setLanguage(document.documentElement.lang));
    watch.observe(document.documentElement, { attributeFilter: ['lang'] });
    return () => watch.disconnect();
  }, []);
  return createPortal(<Banner text={texts[language] ?? texts.de} />, region);
}

function createRegion(): HTMLElement {
  const region = document.createElement('div');
  region.popover = 'manual';
  region.role = 'alert';
  region.className = style.region ?? '';
  return region;
}
