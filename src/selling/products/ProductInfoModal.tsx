/*
 * Shows the diets, allergens and nutrition of one product in a dialog, with a note for the staff
 * at the end. All texts come ready from readProductDeclaration, so nothing is merged or translated
 * from raw values here. The dialog holds no state: the parent shows it by drawing it and takes it
 * away when onClose is called.
 */
import { Leaf } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import style from './ProductInfoModal.module.css';
import { readProductDeclaration } from './productDeclaration.ts';

interface Props {
  /**
   * Its own fields count first; its id finds the stored declaration for those it lacks.
   */
  product: MenuProduct;
  /**
   * Called by the button in the footer and handed to the dialog for its own ways of closing.
   */
  onClose: () => void;
}

/** What the staff can tell a guest about a product. */
export function ProductInfoModal({ product, onClose }: Props) {
  const t = useLanguageStore((state) => state.t);
  // The labels serve as keys in the lists below, which works for diets and allergens because the
  // reader removes duplicates.
  const { dietary, allergens, nutrition } = readProductDeclaration(product, t);
  // Diets and nutrition leave out their whole part when empty. The allergens part is always drawn
  // and puts a sentence in place of an empty list.
  return (
    <Dialog
      title={t('decl_info_title')}
      subtitle={<span className={style.name}>{product.name}</span>}
      onClose={onClose}
      closesBeside
      footer={
        <Button main onPress={onClose}>
          {t('decl_close')}
        </Button>
      }
    >
      {dietary.length > 0 && (
        <section className={style.part}>
          <h3>{t('decl_dietary')}</h3>
          <ul className={style.dietary}>
            {dietary.map((label) => (
              <li key={label}>
                <Leaf />
                {label}
              </li>
            ))}
          </ul>
        </section>
      )}
      <section className={style.part}>
        <h3>{t('decl_allergens')}</h3>
        {allergens.length > 0 ? (
          <ul className={style.allergens}>
            {allergens.map((label) => (
              <li key={label}>{label}</li>
            ))}
          </ul>
        ) : (
          <p>{t('decl_none')}</p>
        )}
      </section>
      {nutrition.length > 0 && (
        <section className={style.part}>
          <h3>{t('decl_nutrition')}</h3>
          <dl className={style.nutrition}>
            {nutrition.map(({ label, value }) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
        </section>
      )}
      <p className={style.note}>{t('decl_staff_note')}</p>
    </Dialog>
  );
}
