/*
 * Shows products as a grid of tiles five wide, or an empty state when there are none. The grid
 * measures its own width and passes each tile a width in pixels, and the tile binds its product to
 * the shared handlers. Price, picture and the info button are derived per tile from the product.
 */
import { Package } from 'lucide-react';
import { memo, useCallback } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { pictureAddress } from '../../shop/products/pictureAddress.ts';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { ProductTile } from '../../ui/lists/ProductTile.tsx';
import { VirtualGrid } from '../../ui/lists/VirtualGrid.tsx';
import { useWidth } from '../../ui/useWidth.ts';
import style from './ProductGrid.module.css';
import { hasDeclaration, tilePrice } from './tileTexts.ts';

/** Beside the tiles, in px. */
const EDGES = 24;

interface Props {
  products: readonly MenuProduct[];
  /** Names what they are the products of. */
  list: string;
  onSelect: (product: MenuProduct) => void;
  /**
   * Without it no tile offers information; with it, just those do whose product has a declaration.
   */
  onInfo?: (product: MenuProduct) => void;
}

/** Drawn again only when its products change: keep the handlers the same from one drawing to the next. */
export const ProductGrid = memo(function ProductGrid({ products, list, onSelect, onInfo }: Props) {
  const t = useLanguageStore((state) => state.t);
  // No tiles are drawn while the width is 0, as their size is derived from it: at 1024 px a tile
  // gets (1024 - 24) * 0.19 = 190 px.
  const [grid, width] = useWidth();
  return (
    <div ref={grid} className={style.grid}>
      {!products.length ? (
        <EmptyState icon={Package} title={t('no_products')} />
      ) : (
        width > 0 && (
          <VirtualGrid
            items={products}
            keyOf={({ id }) => id}
            list={list}
            columns={5}
            columnWidth="19%"
            gap={8}
            rowHeight={144}
            render={(product) => (
              <CatalogueTile width={(width - EDGES) * 0.19} product={product} onSelect={onSelect} onInfo={onInfo} />
            )}
          />
        )
      )}
    </div>
  );
});

interface TileProps extends Omit<Props, 'products' | 'list'> {
  width: number;
  product: MenuProduct;
}

/**
 * The grid passes a new render function on each drawing; the memo lets tiles skip it whose
 * product, width and handlers are unchanged.
 */
const CatalogueTile = memo(function CatalogueTile({ width, product, onSelect, onInfo }: TileProps) {
  const t = useLanguageStore((state) => state.t);
  // Bound to the product here, so that the grid can pass one handler to all tiles and the memo
  // still holds.
  const select = useCallback(() => onSelect(product), [onSelect, product]);
  const showInfo = useCallback(() => onInfo?.(product), [onInfo, product]);
  return (
    <ProductTile
      width={width}
      name={product.name}
      price={tilePrice(product, t)}
      picture={pictureAddress(product.imageUrl)}
      onPress={select}
      onInfo={onInfo && hasDeclaration(product) ? showInfo : undefined}
      infoLabel={t('decl_info_button')}
    />
  );
});
