/*
 * Draws the head shared by both card screens: their buttons, and a line with the reader's state
 * from the scan store.
 */
import clsx from 'clsx';
import { CircleCheck, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { isUsable, type ReaderState } from '../cardReader/cardReader.ts';
import style from './CardsHead.module.css';
import type { CardScan } from './cardScan.ts';

interface Props {
  scan: CardScan;
  /** Buttons at the right. */
  children: ReactNode;
}

/**
 * The USB reader comes first because only its text carries a name. Otherwise a missing reader is
 * told from one that is switched off: supported but not enabled gives "cc_nfc_disabled".
 */
function readerText(t: Translate, { supported, enabled, reader, readerName }: ReaderState): string {
  if (reader === 'acr') return `${t('cc_acr_ready')} (${readerName})`;
  if (!supported) return t('cc_nfc_unavailable');
  return t(enabled ? 'cc_nfc_ready' : 'cc_nfc_disabled');
}

/** The head of the cards screen, with what the reader can do. */
export function CardsHead({ scan, children }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Empty until the state is known, and then no line is shown, so the user sees no false warning.
  const reader = useStore(scan.store, (state) => state.reader);
  return (
    <ScreenHead title={t('nav_customer_cards')} tools={children}>
      {reader && (
        <p className={clsx(style.reader, isUsable(reader) && style.ready)}>
          {isUsable(reader) ? <CircleCheck /> : <TriangleAlert />}
          {readerText(t, reader)}
        </p>
      )}
    </ScreenHead>
  );
}
