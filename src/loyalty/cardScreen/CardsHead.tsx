import { CircleCheck, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { isUsable, type ReaderState } from '../cardReader/cardReader.ts';
import style from './CardsHead.module.css';
import type { CardScan } from './cardScan.ts';

interface Props {
  scan: CardScan;
  /** Buttons at the right. */
  children: ReactNode;
}

function readerText(t: Translate, { supported, enabled, reader, readerName }: ReaderState): string {
  if (reader === 'acr') return `${t('cc_acr_ready')} (${readerName})`;
  if (!supported) return t('cc_nfc_unavailable');
  return t(enabled ? 'cc_nfc_ready' : 'cc_nfc_disabled');
}

/** The head of the cards screen, with what the reader can do. */
export function CardsHead({ scan, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  const reader = useStore(scan.store, (state) => state.reader);
  return (
    <header className={style.head}>
      <div className={style.title}>
        <h1>{t('nav_customer_cards')}</h1>
        {reader && (
          <p className={isUsable(reader) ? style.ready : style.missing}>
            {isUsable(reader) ? <CircleCheck /> : <TriangleAlert />}
            {readerText(t, reader)}
          </p>
        )}
      </div>
      {children}
    </header>
  );
}
