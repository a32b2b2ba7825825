import { create } from 'zustand';
import { storage } from '../platform/storage.ts';
import { surely } from '../platform/surely.ts';
import { keepMarks } from './frenchMarks.ts';
import { getTranslation, type LanguageCode, loadTexts, type TextParameters } from './texts.ts';

export type ReceiptLanguage = 'auto' | 'de' | 'fr' | 'it';
export type Translate = (key: string, parameters?: TextParameters) => string;

/** In the order of the language picker. */
export const LANGUAGES: { code: LanguageCode; name: string; flag: string }[] = [
  { code: 'de', name: 'Deutsch', flag: '🇩🇪' },
  { code: 'fr', name: 'Français', flag: '🇫🇷' },
  { code: 'it', name: 'Italiano', flag: '🇮🇹' },
  { code: 'en', name: 'English', flag: '🇬🇧' },
  { code: 'tr', name: 'Türkçe', flag: '🇹🇷' },
];

export const RECEIPT_LANGUAGES: ReceiptLanguage[] = ['auto', 'de', 'fr', 'it'];

/** The language of printouts: a fixed one, or that of the screen. */
export const resolvePrintLanguage = (language: LanguageCode, receiptLanguage: ReceiptLanguage): LanguageCode =>
  receiptLanguage === 'auto' ? language : receiptLanguage;

const translateIn =
  (language: LanguageCode): Translate =>
  (key, parameters) =>
    getTranslation(language, key, parameters);

/** For a screen, where a line must not end before the marks that French sets apart. Printers get plain blanks. */
const translateOnScreen = (language: LanguageCode): Translate =>
  language === 'fr' ? (key, parameters) => getTranslation(language, key, parameters, keepMarks) : translateIn(language);

interface LanguageState {
  language: LanguageCode;
  receiptLanguage: ReceiptLanguage;
  printLanguage: LanguageCode;
  /** Texts for screens. */
  t: Translate;
  /** Texts for printouts and whatever the customer reads. */
  tPrint: Translate;
  /** Whether a first view can show: in the right language, without German ahead of it. */
  ready: boolean;
  setLanguage: (language: LanguageCode) => void;
  setReceiptLanguage: (receiptLanguage: ReceiptLanguage) => void;
  loadLanguage: () => Promise<void>;
  /** Brings the texts of all other languages, so that nobody has to wait for one. */
  loadOtherTexts: () => void;
}

export const useLanguageStore = create<LanguageState>((set, get) => {
  const printIn = (printLanguage: LanguageCode) => ({ printLanguage, tPrint: translateIn(printLanguage) });
  return {
    language: 'de',
    receiptLanguage: 'auto',
    ...printIn('de'),
    t: translateOnScreen('de'),
    ready: false,
    setLanguage: (language) => {
      set({
        language,
        t: translateOnScreen(language),
        ...printIn(resolvePrintLanguage(language, get().receiptLanguage)),
      });
      storage.set('pos_language', language).catch(() => {});
    },
    setReceiptLanguage: (receiptLanguage) => {
      set({ receiptLanguage, ...printIn(resolvePrintLanguage(get().language, receiptLanguage)) });
      storage.set('pos_receipt_language', receiptLanguage).catch(() => {});
    },
    loadLanguage: async () => {
      try {
        const [storedLanguage, storedReceiptLanguage] = await Promise.all([
          storage.get('pos_language'),
          storage.get('pos_receipt_language'),
        ]);
        const language = LANGUAGES.find(({ code }) => code === storedLanguage)?.code ?? get().language;
        const receiptLanguage = RECEIPT_LANGUAGES.find((entry) => entry === storedReceiptLanguage) ?? 'auto';
        const printLanguage = resolvePrintLanguage(language, receiptLanguage);
        await Promise.allSettled([language, printLanguage].map(loadTexts));
        set({ language, receiptLanguage, t: translateOnScreen(language), ...printIn(printLanguage) });
      } catch {
        // The languages stay as they are.
      }
      set({ ready: true });
      const { language, printLanguage } = get();
      for (const code of new Set([language, printLanguage])) void fetchTexts(code);
    },
    loadOtherTexts: () => {
      for (const { code } of LANGUAGES) void fetchTexts(code);
    },
  };

  /** Brings the texts of a language, however long it takes, and redraws what waited for them. */
  async function fetchTexts(code: LanguageCode): Promise<void> {
    if (!(await surely(() => loadTexts(code)))) return;
    const { language, printLanguage } = get();
    if (code === language) set({ t: translateOnScreen(language) });
    if (code === printLanguage) set({ tPrint: translateIn(printLanguage) });
  }
});
