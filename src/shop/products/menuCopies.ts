import { LANGUAGES } from '../../i18n/languageStore.ts';
import { sleep } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { currentLocation } from '../../session/authStore.ts';
import type { MenuCategory, MenuProduct } from './catalogue.ts';
import { DECLARATIONS_KEY, readDeclaration } from './declarations.ts';
import { groupNamesOf, OPTION_GROUPS_KEY } from './optionGroups.ts';

/** A menu as the service sent it. */
export interface MenuAnswer {
  language: string;
  answer: Blob;
  tellDigest: () => Promise<string>;
  categories: MenuCategory[];
}

const menuKey = (language: string): string => `pos_menu_cache_${language}`;

/** The location that the stored menus are of. */
const LOCATION_KEY = 'pos_menu_location';

/** Whether the device holds the menus of another location. Earlier versions did not say whose they are. */
async function areOthers(location = currentLocation()): Promise<boolean> {
  const kept = await storage.get(LOCATION_KEY);
  return kept !== null && kept !== location;
}

/** The menu that the device holds in this language for the location. */
export const storedMenu = async (language: string): Promise<Blob | null> =>
  (await areOthers()) ? null : storage.getBlob(menuKey(language));

/** Names the menu of which the device holds every copy. */
const COPIED_KEY = 'pos_menu_copied';

/** The digest of the menu that the device holds in this language; undefined when nobody knows. */
export async function storedMenuDigest(language: string): Promise<string | undefined> {
  try {
    const [copied, digest] = (await storage.get(COPIED_KEY))?.split(' ') ?? [];
    return copied === language && (await storage.get(LOCATION_KEY)) === currentLocation() ? digest : undefined;
  } catch {
    return undefined;
  }
}

/** First the menu is drawn. */
const DRAWING_MS = 500;
/** So many products take no time that anybody would feel. */
const AT_A_TIME = 500;

/** One JSON object of what there is to say about each product, made bit by bit. */
async function textByProduct(categories: MenuCategory[], say: (product: MenuProduct) => unknown): Promise<Blob> {
  const entries: string[] = [];
  let count = 0;
  for (const product of categories.flatMap(({ products }) => products ?? [])) {
    const said = say(product);
    if (said) entries.push(`${JSON.stringify(product.id)}:${JSON.stringify(said)}`);
    if (++count % AT_A_TIME === 0) await sleep(0);
  }
  return new Blob([`{${entries.join(',')}}`]);
}

let newest: MenuAnswer | undefined;

/**
 * Keeps a menu on the device for times without the service, and what printouts need of it. Most menus are there already.
 * Whatever fails is made up for after the next start.
 */
export async function keepMenu(menu: MenuAnswer): Promise<void> {
  newest = menu;
  const { language, answer, categories } = menu;
  const location = currentLocation();
  try {
    await sleep(DRAWING_MS);
    const digest = await menu.tellDigest();
    if ((await storedMenuDigest(language)) === digest) return;
    const declarations = await textByProduct(categories, readDeclaration);
    const optionGroups = await textByProduct(categories, groupNamesOf);
    if (newest !== menu) return;
    const othersMenus = (await areOthers(location)) ? LANGUAGES.map(({ code }) => [menuKey(code), null]) : [];
    await storage.change({ ...Object.fromEntries(othersMenus), [COPIED_KEY]: null, [LOCATION_KEY]: location });
    await storage.setBlob(DECLARATIONS_KEY, declarations);
    await storage.setBlob(OPTION_GROUPS_KEY, optionGroups);
    if (newest !== menu) return;
    await storage.setBlob(menuKey(language), answer);
    if (newest === menu) await storage.set(COPIED_KEY, `${language} ${digest}`);
  } catch (error) {
    console.warn('[menu] Kopie nicht gespeichert:', error);
  }
}
