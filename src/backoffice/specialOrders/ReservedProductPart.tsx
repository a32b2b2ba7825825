/*
 * Draws one form field in two states over the store of a `ReservedProduct`. Without a product it
 * is a search box with the hits below it; choosing a hit sets the product, and the field switches
 * to the kept piece with its quantity and a button that removes it. The component holds nothing
 * itself: input goes to the methods of `reserved`, and what they set comes back through
 * `useStore`.
 */
import { Search, X } from 'lucide-react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import style from './ReservedProductPart.module.css';
import type { ReservedProduct, ShowcaseProduct } from './reservedProduct.ts';

/** A piece from the showcase that is kept back for the customer: searched for, or chosen already. */
export function ReservedProductPart({ reserved }: { reserved: ReservedProduct }) {
  const t = useLanguageStore((state) => state.t);
  // `quantity` is the text as typed, so the box may be empty for a moment; `typedPieces` counts
  // that as one piece.
  const { search, hits, product, quantity } = useStore(reserved.store);
  // A stock of null turns into `false`, which the filter drops together with its separator. A
  // stock of 0 is still shown, because it is compared with null.
  const detailOf = ({ priceCents, stock }: ShowcaseProduct) =>
    [formatChf(priceCents), stock !== null && `${t('so_reserve_stock')}: ${stock}`].filter(Boolean).join(' · ');
  return (
    <Field label={t('so_reserve_product')} hint={t('so_reserve_hint')}>
      {product ? (
        <div className={style.kept}>
          <p>
            {product.name}
            <small>{detailOf(product)}</small>
          </p>
          <div className={style.quantity}>
            <TextInput
              value={quantity}
              onChange={reserved.typeQuantity}
              label={t('supplier_return_qty')}
              keyboard="numeric"
            />
          </div>
          <IconButton icon={X} label={t('remove')} quiet onPress={reserved.remove} />
        </div>
      ) : (
        <div className={style.search}>
          <TextInput
            value={search}
            onChange={reserved.type}
            placeholder={t('so_reserve_product_search')}
            icon={Search}
            codes
          />
          {hits.length > 0 && (
            <ul className={style.hits}>
              {hits.map((hit) => (
                <li key={hit.id}>
                  <button type="button" onClick={() => reserved.choose(hit)}>
                    {hit.name}
                    <small>{detailOf(hit)}</small>
                  </button>
                </li>
              ))}
            </ul>
          )}
        </div>
      )}
    </Field>
  );
}
