import { Info } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { readProductDeclaration } from '../products/productDeclaration.ts';
import style from './ProductOptionsModal.module.css';

/** The product's allergens in one line; a tap shows all that is declared. */
export function DeclarationStrip({ product }: { product: MenuProduct }) {
  const t = useLanguageStore((state) => state.t);
  const [expanded, setExpanded] = useState(false);
  const { dietary, allergens, nutrition } = readProductDeclaration(product, t);
  if (!dietary.length && !allergens.length && !nutrition.length) return null;
  const allergenText = allergens.join(', ') || t('decl_none');
  const nutritionText = nutrition.map(({ label, value }) => `${label} ${value}`).join(' · ');
  return (
    <button type="button" className={style.declaration} aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
      <strong>
        <Info />
        {t('decl_info_button')}
      </strong>
      {expanded ? (
        <span>
          {dietary.length > 0 && (
            <span>
              {t('decl_dietary')}: {dietary.join(', ')}
            </span>
          )}
          <span>
            {t('decl_allergens')}: {allergenText}
          </span>
          {nutritionText && (
            <span>
              {t('decl_nutrition')}: {nutritionText}
            </span>
          )}
          <small>{t('decl_staff_note')}</small>
        </span>
      ) : (
        <span className={style.oneLine}>{allergenText}</span>
      )}
    </button>
  );
}
