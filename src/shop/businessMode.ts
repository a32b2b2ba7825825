/*
 * Decides whether a location works as food, service or retail. A mode that the service has named
 * wins; before any answer is known, the words of the business category decide instead. Screens get
 * the mode through a hook together with some feature switches, while other code reads the same
 * rule as a snapshot of both stores.
 */
import { useAuthStore } from '../session/authStore.ts';
import { areFeaturesKnown, useFeaturesStore } from './featuresStore.ts';

export interface BusinessMode {
  /** "food", "service" or "retail". */
  mode: string;
  isFood: boolean;
  isService: boolean;
  isRetail: boolean;
  wmsTier: string;
  offersDelivery: boolean;
  isJewelry: boolean;
}

const serviceWords = new Set(
  (
    'coiffeur friseur barbershop kosmetik nagelstudio massage physiotherapie therapie praxis studio schule kurs ' +
    'fahrschule beratung agentur werkstatt garage reparaturdienst schlüsseldienst schluesseldienst reinigung ' +
    'wäscherei waescherei'
  ).split(' '),
);

const foodWords = new Set(
  (
    'restaurant baeckerei bäckerei metzgerei kiosk supermarkt cafe café bar imbiss bistro pizzeria kebab sushi food ' +
    'konditorei bioladen discounter feinkost getränke getraenke take-away takeaway catering'
  ).split(' '),
);

export function deriveModeFromCategory(category: string | null | undefined): 'food' | 'service' | 'retail' {
  if (!category) return 'food';
  // The hyphen belongs to a word: "take-away" is found whole, and "Velo-Werkstatt" is not
  // "werkstatt", so it ends as retail.
  const words = category.toLowerCase().match(/[a-zäöüéèàç-]+/g) ?? [];
  // Service words go first, so "Café und Kosmetik" is service although "café" is a food word.
  if (words.some((word) => serviceWords.has(word))) return 'service';
  return words.some((word) => foodWords.has(word)) ? 'food' : 'retail';
}

/**
 * Until an answer is known the store holds the default "food", which must not hide the category. A
 * mode outside the three passes through unchanged, and then all three flags of the hook are false.
 */
const modeOf = (known: boolean, businessMode: unknown, category: string | null | undefined): string =>
  known && typeof businessMode === 'string' && businessMode ? businessMode : deriveModeFromCategory(category);

/** How the location works. Its business category decides only as long as the service has never said. */
export function useBusinessMode(): BusinessMode {
  const known = useFeaturesStore(areFeaturesKnown);
  const businessMode = useFeaturesStore((state) => state.features.businessMode);
  const wmsTier = useFeaturesStore((state) => state.features.wmsTier);
  const offersDelivery = useFeaturesStore((state) => state.features.offersDelivery);
  const isJewelry = useFeaturesStore((state) => state.features.jewelryMode);
  const category = useAuthStore((state) => state.user?.restaurant?.category);
  const mode = modeOf(known, businessMode, category);
  return {
    mode,
    isFood: mode === 'food',
    isService: mode === 'service',
    isRetail: mode === 'retail',
    wmsTier,
    offersDelivery,
    isJewelry,
  };
}

/** The mode outside of screens. */
export function getBusinessMode(): string {
  const state = useFeaturesStore.getState();
  return modeOf(
    areFeaturesKnown(state),
    state.features.businessMode,
    useAuthStore.getState().user?.restaurant?.category,
  );
}

export const isJewelryMode = (): boolean => useFeaturesStore.getState().features.jewelryMode;
