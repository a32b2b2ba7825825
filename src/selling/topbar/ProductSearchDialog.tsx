import { Package, Search } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { List, Row } from '../../ui/lists/List.tsx';
import { foundPrice } from '../products/tileTexts.ts';
import style from './ProductSearchDialog.module.css';
import { findProducts } from './productSearch.ts';

interface Props {
  products: readonly MenuProduct[];
  onPick: (product: MenuProduct) => void;
  onClose: () => void;
}

/** Finds a product by a part of its name. */
export function ProductSearchDialog({ products, onPick, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [text, setText] = useState('');
  const hits = findProducts(products, text);
  const pick = (product: MenuProduct) => {
    onClose();
    onPick(product);
  };
  const [first, second] = hits;
  return (
    <Dialog title={t('product_search')} onClose={onClose} closesBeside>
      <TextInput
        value={text}
        onChange={setText}
        placeholder={t('product_search')}
        label={t('product_search')}
        keyboard="search"
        icon={Search}
        autoFocus
        onEnter={() => first && !second && pick(first)}
      />
      <div className={style.hits}>
        {text.trim() && (
          <List
            items={hits}
            empty={<EmptyState icon={Package} title={t('no_products')} />}
            renderRow={(product) => (
              <Row key={product.id} title={product.name} end={foundPrice(product, t)} onPress={() => pick(product)} />
            )}
          />
        )}
      </div>
    </Dialog>
  );
}
