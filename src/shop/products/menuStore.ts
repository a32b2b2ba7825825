import { create } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { joinBytes, textIn, toBase64 } from '../../platform/bytes.ts';
import { after, sleep } from '../../platform/clock.ts';
import { tidyJson } from '../../platform/outsideData.ts';
import { api, type UnreadAnswer } from '../../service/api.ts';
import type { MenuCategory, MenuProduct } from './catalogue.ts';
import { rememberProductDeclarations } from './declarations.ts';
import { keepMenu, storedMenu, storedMenuDigest } from './menuCopies.ts';
import { rememberProductOptionGroups } from './optionGroups.ts';
import { readMenu } from './readCatalogue.ts';

/** After this time without an answer the register sells from the stored menu; the answer replaces it. */
const PATIENCE_MS = 1500;

interface MenuState {
  /** In the service's order, inactive categories and products included. */
  categories: MenuCategory[];
  /** Nobody can sell until the load that runs has ended. */
  loading: boolean;
  /**
   * Loads the menu in the language of the screen; true when the service answered. Never fails. While a menu in that
   * language is there it goes on selling, unless somebody `asked` for a new one and waits for it.
   */
  load: (options?: { asked?: boolean }) => Promise<boolean>;
  /** Takes up a product that only the service knew, where the menu has its category. */
  addProduct: (product: MenuProduct) => void;
  /** Forgets the menu: the next one may be another shop's. */
  reset: () => void;
}

/** A digest keeps the page busy; that of so much takes no time that anybody would feel. */
const DIGESTED_AT_ONCE = 256 * 1024;

/** Tells one answer from another. */
async function digestOf(answer: Blob): Promise<string> {
  const digests: Uint8Array[] = [];
  for (let start = 0; start < answer.size; start += DIGESTED_AT_ONCE) {
    if (start > 0) await sleep(0);
    const part = await answer.slice(start, start + DIGESTED_AT_ONCE).arrayBuffer();
    digests.push(new Uint8Array(await crypto.subtle.digest('SHA-256', part)));
  }
  return toBase64(new Uint8Array(await crypto.subtle.digest('SHA-256', joinBytes(digests) as Uint8Array<ArrayBuffer>)));
}

/** The menu as the service gave it last; null when there is none, or nobody wants it any more once it has been read. */
async function readStored(language: string, isWanted = () => true): Promise<MenuCategory[] | null> {
  const stored = await storedMenu(language);
  const text = stored && isWanted() ? await textIn(stored) : '';
  const categories = text && isWanted() ? readMenu(tidyJson(text)) : [];
  return categories.length ? categories : null;
}

/** The menu that the selling screen sells from. */
export const useMenuStore = create<MenuState>((set, get) => {
  /** Only the newest load has a say: an older one may be in another language. */
  let newest = 0;
  /** What the menu was made from: most answers bring nothing new. */
  let known: { language: string; tellDigest?: (() => Promise<string | undefined>) | undefined } = { language: '' };

  /** What nobody has asked for joins the load that runs. */
  let running: { language: string; load: Promise<boolean> } | undefined;

  return {
    categories: [],
    loading: true,
    load: ({ asked = false } = {}) => {
      const { language } = useLanguageStore.getState();
      if (!asked && running?.language === language) return running.load;
      const begun = { language, load: load(language, asked) };
      running = begun;
      return begun.load.finally(() => {
        if (running === begun) running = undefined;
      });
    },
    addProduct: (product) =>
      set(({ categories }) => {
        const index = categories.findIndex(({ id }) => id === product.categoryId);
        const category = categories[index];
        const products = category?.products ?? [];
        if (!category || products.some(({ id }) => id === product.id)) return {};
        return { categories: categories.with(index, { ...category, products: [...products, product] }) };
      }),
    reset: () => {
      newest += 1;
      known = { language: '' };
      running = undefined;
      set({ categories: [], loading: true });
    },
  };

  async function load(language: string, asked: boolean): Promise<boolean> {
    const number = ++newest;
    const isThere = known.language === language && get().categories.length > 0;
    set({ loading: asked || !isThere });

    const show = (categories: MenuCategory[], tellDigest?: () => Promise<string | undefined>) => {
      if (number !== newest) return;
      known = { language, tellDigest };
      rememberProductDeclarations(categories);
      rememberProductOptionGroups(categories);
      set({ loading: false, categories });
    };
    let isComing = false;
    const stopWaiting = after(PATIENCE_MS, () => {
      const isWanted = () => number === newest && get().loading && !isComing;
      void readStored(language, isWanted).then(
        (stored) => {
          if (stored && isWanted()) show(stored, () => storedMenuDigest(language));
        },
        () => {},
      );
    });

    try {
      const { data } = await api.get<UnreadAnswer>('/pos/menu', {
        params: { lang: language },
        unread: true,
        forFirstView: true,
        onComing: () => {
          isComing = true;
          stopWaiting();
        },
      });
      const answer = new Blob([data.content]);
      const tellKnown = known.language === language && known.tellDigest;
      if (tellKnown && (await tellKnown()) === (await digestOf(answer))) return true;
      if (number !== newest) return true;
      const categories = readMenu(await data.read());
      if (number !== newest) return true;
      // Not before somebody wants to know: first the menu is drawn.
      let digest: Promise<string> | undefined;
      const tellDigest = () => {
        digest ??= digestOf(answer);
        return digest;
      };
      show(categories, tellDigest);
      void keepMenu({ language, answer, tellDigest, categories });
      return true;
    } catch (failure) {
      if (isThere) return false;
      const stored = await readStored(language).catch(() => {
        console.error('Failed to load menu:', failure);
        return undefined;
      });
      if (stored) show(stored, () => storedMenuDigest(language));
      else if (stored === null) console.error('Failed to load menu (no cache):', failure);
      return false;
    } finally {
      stopWaiting();
      if (number === newest) set({ loading: false });
    }
  }
});
