import { Trash2 } from 'lucide-react';
import { memo } from 'react';
import type { CartLine } from '../../cart/lines/cartLine.ts';
import {
  calculateItemLineBaseCents,
  calculateItemPrice,
  isMeasuredLine,
  measuredUnitPriceCents,
} from '../../cart/lines/linePrices.ts';
import { lineDiscountBadge, promotionHintText } from '../../cart/promotions/promotionTexts.ts';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { COURSE_CHOICES } from '../../shop/products/productEntry.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Stepper } from '../../ui/fields/Stepper.tsx';
import { SwipeRow } from '../../ui/lists/SwipeRow.tsx';
import { Money } from '../../ui/Money.tsx';
import style from './CartLineRow.module.css';
import { setLineQuantity } from './lineQuantity.ts';

interface Props {
  line: CartLine;
  index: number;
  /** Of a loaded order whose lines stay as they are. */
  locked: boolean;
  /** What a line of such an order was stored at. */
  storedCents: number | null;
  onEdit: (index: number) => void;
}

/** What was chosen for a line, one text for each kind. */
function choicesOf({ variant, addons, selectedOptions, optionsText }: CartLine): string[] {
  const choices = [
    variant?.name,
    addons.length > 0 && `+ ${addons.map(({ name }) => name).join(', ')}`,
    selectedOptions.map(({ optionName }) => optionName).join(', '),
  ].filter((text): text is string => !!text);
  return choices.length || !optionsText ? choices : [optionsText];
}

/** A ticket may bring more courses than can be chosen here. */
const courseName = (course: number, t: Translate): string =>
  course <= COURSE_CHOICES.length ? t(`course_${course}`) : t('course_number', { n: course });

/** Drawn again only when its line changes: a tap on a product touches one row of two hundred. */
export const CartLineRow = memo(function CartLineRow({ line, index, locked, storedCents, onEdit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { product, variant, quantity, measuredQty, course, note } = line;
  const setQuantity = (next: number) => setLineQuantity(index, next);
  const measured = isMeasuredLine(line) && `${measuredQty} ${product.unit}`;
  const unitPrice = measured && `${formatChf(measuredUnitPriceCents(product, variant))}/${product.unit}`;
  const hint = locked ? null : promotionHintText(line.promotionHint, t);
  const priceCents = calculateItemPrice(line);
  const badge = lineDiscountBadge(line, calculateItemLineBaseCents(line) - priceCents, t);
  const choices = choicesOf(line);
  const customerPrice = !locked && line.customerPrice && !line.overrideUnitCents;
  const isPlain = !(choices.length || measured || course || hint || customerPrice || note || badge);
  return (
    <li className={style.row}>
      <SwipeRow icon={Trash2} label={t('delete')} onAction={() => setQuantity(0)}>
        <div className={style.line}>
          <button type="button" className={style.what} onClick={() => onEdit(index)}>
            <strong>{product.name}</strong>
            <span className={style.more}>
              <span className={style.about}>
                {choices.map((choice) => (
                  <span key={choice}>{choice}</span>
                ))}
                {measured && (
                  <span>
                    {measured} × {unitPrice}
                  </span>
                )}
                {course && <Badge tone="violet" text={courseName(course, t)} />}
                {hint && (
                  // Without the word it would read as if the dish could not be sold.
                  <span className={style.hint}>
                    <strong>{t('promotion_badge')}</strong> <span>{hint}</span>
                  </span>
                )}
                {customerPrice && <span className={style.customerPrice}>{t('customer_price_badge')}</span>}
                {note && <em>{note}</em>}
                {badge && <Badge tone="success" text={badge} />}
                {isPlain && <span className={style.plain}>{t('cart_item_note')}</span>}
              </span>
              <Money cents={(locked ? storedCents : null) ?? priceCents} />
            </span>
          </button>
          {measured ? (
            <Stepper name={product.name} value={measured} onLess={() => setQuantity(0)} />
          ) : (
            <Stepper
              name={product.name}
              value={quantity}
              onLess={() => setQuantity(quantity - 1)}
              onMore={() => setQuantity(quantity + 1)}
              onType={setQuantity}
            />
          )}
        </div>
      </SwipeRow>
    </li>
  );
});
