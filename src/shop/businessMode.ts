import { useAuthStore } from '../session/authStore.ts';
import { useFeaturesStore } from './featuresStore.ts';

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
  const words = category.toLowerCase().match(/[a-zäöüéèàç-]+/g) ?? [];
  if (words.some((word) => serviceWords.has(word))) return 'service';
  return words.some((word) => foodWords.has(word)) ? 'food' : 'retail';
}

const modeOf = (ok: boolean, businessMode: unknown, category: string | null | undefined): string =>
  ok && typeof businessMode === 'string' && businessMode ? businessMode : deriveModeFromCategory(category);

/** How the location works. Until features were loaded, and after a failed load, its business category decides. */
export function useBusinessMode(): BusinessMode {
  const ok = useFeaturesStore((state) => state.ok);
  const businessMode = useFeaturesStore((state) => state.features.businessMode);
  const wmsTier = useFeaturesStore((state) => state.features.wmsTier);
  const offersDelivery = useFeaturesStore((state) => state.features.offersDelivery);
  const isJewelry = useFeaturesStore((state) => state.ok && state.features.jewelryMode);
  const category = useAuthStore((state) => state.user?.restaurant?.category);
  const mode = modeOf(ok, businessMode, category);
  return {
    mode,
    isFood: mode === 'food',
    isService: mode === 'service',
    isRetail: mode === 'retail',
    wmsTier: ok ? wmsTier : 'none',
    offersDelivery: ok && offersDelivery,
    isJewelry,
  };
}

/** The mode outside of screens. */
export function getBusinessMode(): string {
  const { ok, features } = useFeaturesStore.getState();
  return modeOf(ok, features.businessMode, useAuthStore.getState().user?.restaurant?.category);
}

export function isJewelryMode(): boolean {
  const { ok, features } = useFeaturesStore.getState();
  return ok && features.jewelryMode;
}
