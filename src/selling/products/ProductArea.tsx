/*
 * Joins the menu, the best sellers and the chosen category into the selling area. The view mode
 * decides the way through it: in the grid mode a sidebar stands beside the products, otherwise
 * category squares lead to the products and a back button returns. Each way keeps its own selected
 * id, so switching the mode does not lose the other's place. Presses on products go to the selling
 * entry or open a dialog through the selling store.
 */
import { ChevronLeft } from 'lucide-react';
import { useCallback, useMemo, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { PendingGiftCardBanner } from '../../loyalty/soldCards/PendingGiftCardBanner.tsx';
import { showToast } from '../../platform/notices.ts';
import { CashSkimBanner } from '../../shifts/cashSkim/CashSkimBanner.tsx';
import type { MenuCategory, MenuProduct } from '../../shop/products/catalogue.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { BannerRoom } from '../../ui/BannerRoom.tsx';
import { CoveredInBreak } from '../CoveredInBreak.tsx';
import { handleProductSelect } from '../entry/productSelection.ts';
import { openDialogs, useSellingStore } from '../sellingStore.ts';
import { PosTopBar } from '../topbar/PosTopBar.tsx';
import { useBestsellers } from './bestsellers.ts';
import { CategorySidebar } from './CategorySidebar.tsx';
import { CategorySquares } from './CategorySquares.tsx';
import style from './ProductArea.module.css';
import { ProductGrid } from './ProductGrid.tsx';

/**
 * These handlers stand outside the component so that they stay the same between drawings, which
 * the memo of ProductGrid needs.
 */
const selectProduct = (product: MenuProduct) => handleProductSelect(product);
const showInfo = (infoProduct: MenuProduct) => openDialogs({ infoProduct });
const openCustomItem = () => openDialogs({ cartDialog: 'customItem' });

async function refreshMenu(): Promise<void> {
  // The notice appears only when the load reports success. The translation is read after the wait,
  // so it is in the language set by then.
  if (await useMenuStore.getState().load({ asked: true })) showToast(useLanguageStore.getState().t('menu_refreshed'));
}

/**
 * A product must say isActive true to be listed; one without the flag is left out.
 */
const activeProducts = (categories: readonly MenuCategory[]): MenuProduct[] =>
  categories.flatMap(({ products }) => (products ?? []).filter(({ isActive }) => isActive === true));

/** What can be sold: categories and products, with the bar above them. */
export function ProductArea() {
  const t = useLanguageStore((state) => state.t);
  const menu = useMenuStore((state) => state.categories);
  const bestsellers = useBestsellers(menu);
  const inColumn = useSellingStore((state) => state.viewMode === 'grid');
  /** Undefined until there is a menu; null is all products. */
  const [selectedId, setSelectedId] = useState<string | null>();
  const [openedId, setOpenedId] = useState<string>();
  // Setting state while drawing makes React draw again at once. It must stay behind this
  // condition, which an id or null ends, or it would loop. The first category of the menu is
  // taken, not the best sellers.
  if (selectedId === undefined && menu[0]) setSelectedId(menu[0].id);

  const categories = useMemo(() => (bestsellers ? [bestsellers, ...menu] : menu), [bestsellers, menu]);
  // Built from the menu without the best sellers, which would put those products in twice.
  const allProducts = useMemo(() => menu.flatMap(({ products }) => products ?? []), [menu]);
  const shownId = inColumn ? selectedId : openedId;
  // An id that a refreshed menu no longer has finds nothing: the column then shows all products
  // and marks that entry, and the other mode goes back to the squares.
  const shown = categories.find(({ id }) => id === shownId);
  const products = useMemo(() => activeProducts(shown ? [shown] : menu), [shown, menu]);
  const select = useCallback((category: MenuCategory | null) => setSelectedId(category?.id ?? null), []);
  const open = useCallback((category: MenuCategory) => setOpenedId(category.id), []);

  return (
    <>
      {inColumn && <CategorySidebar categories={categories} selectedId={shown?.id ?? null} onSelect={select} />}
      <section className={style.products} aria-label={t('menu_manager_tab_products')}>
        <PosTopBar
          onRefresh={refreshMenu}
          products={allProducts}
          onPickProduct={selectProduct}
          onCustomItem={openCustomItem}
        />
        <CoveredInBreak>
          <BannerRoom>
            <CashSkimBanner />
            <PendingGiftCardBanner />
          </BannerRoom>
          {!inColumn && shown && (
            <button type="button" className={style.back} onClick={() => setOpenedId(undefined)}>
              <ChevronLeft />
              {shown.name}
            </button>
          )}
          {inColumn || shown ? (
            <ProductGrid list={shown?.id ?? ''} products={products} onSelect={selectProduct} onInfo={showInfo} />
          ) : (
            <CategorySquares categories={categories} onSelect={open} />
          )}
        </CoveredInBreak>
      </section>
    </>
  );
}
