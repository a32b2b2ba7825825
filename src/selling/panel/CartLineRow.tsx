/*
 * Draws one cart line as a row that can be swiped to delete, tapped to edit and, while open,
 * stepped up or down. The parent decides which row is open and gets taps back through onOpen and
 * onEdit; only the count dialog is kept in the row itself. Every change of the quantity, from the
 * swipe, the steps or the dialog, goes through setLineQuantity. A locked line shows its pieces as
 * plain text and its stored price instead of the calculated one.
 */
import clsx from 'clsx';
import { Minus, Plus, Trash2 } from 'lucide-react';
import { memo, useEffect, useRef, useState } from 'react';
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
import { after } from '../../platform/clock.ts';
import { COURSE_CHOICES } from '../../shop/products/productEntry.ts';
import { CountDialog } from '../../ui/fields/CountDialog.tsx';
import { SwipeRow } from '../../ui/lists/SwipeRow.tsx';
import { Money } from '../../ui/Money.tsx';
import style from './CartLineRow.module.css';
import { setLineQuantity } from './lineQuantity.ts';

/** Long enough for a new line to be drawn. */
export const SCROLL_DELAY_MS = 80;
/**
 * With "nearest" a row that is in full view already does not move.
 */
export const INTO_SIGHT: ScrollIntoViewOptions = { block: 'nearest', behavior: 'smooth' };

interface Props {
  line: CartLine;
  /**
   * The position in the cart's items, which is what the store counts by. It can differ from the
   * place on the screen, because CartLines puts ordered lines first.
   */
  index: number;
  /** Of a loaded order whose lines stay as they are. */
  locked: boolean;
  /** What a line of such an order was stored at. */
  storedCents: number | null;
  /** It was touched last, and has its keys below. */
  isOpen: boolean;
  /**
   * Both callbacks must stay the same functions between renders of the parent. A new one each time
   * would make memo draw every row again.
   */
  onOpen: (key: number | undefined) => void;
  onEdit: (index: number) => void;
}

/** What was chosen for a line, one text for each kind. */
function choicesOf({ variant, addons, selectedOptions, optionsText }: CartLine): string[] {
  // Missing parts come out as undefined, false or an empty text, and the filter drops all three.
  const choices = [
    variant?.name,
    addons.length > 0 && `+ ${addons.map(({ name }) => name).join(', ')}`,
    selectedOptions.map(({ optionName }) => optionName).join(', '),
  ].filter((text): text is string => !!text);
  // The ready-made text stands in only if nothing else was found. A line with the variant "Large"
  // and an optionsText shows just "Large".
  return choices.length || !optionsText ? choices : [optionsText];
}

/** A ticket may bring more courses than can be chosen here. */
const courseName = (course: number, t: Translate): string =>
  course <= COURSE_CHOICES.length ? t(`course_${course}`) : t('course_number', { n: course });

/** Drawn again only when its line changes: a tap touches two rows of two hundred. */
export const CartLineRow = memo(function CartLineRow({
  line,
  index,
  locked,
  storedCents,
  isOpen,
  onOpen,
  onEdit,
}: Props) {
  // Each row listens to the language by itself, so a change of language gets past memo.
  const t = useLanguageStore((state) => state.t);
  const row = useRef<HTMLLIElement>(null);
  const [isTyping, setTyping] = useState(false);
  const { product, variant, quantity, measuredQty, course, note, orderedPieces } = line;
  // Zero takes the line away. If it is the last line of a loaded ticket, setLineQuantity may ask
  // first, so the row can still be there after the swipe.
  const setQuantity = (next: number) => setLineQuantity(index, next);
  // Either false or a text such as "0.35 kg", so it serves below both as the question whether the
  // line is measured and as its label.
  const measured = isMeasuredLine(line) && `${measuredQty} ${product.unit}`;
  const unitPrice = measured && `${formatChf(measuredUnitPriceCents(product, variant))}/${product.unit}`;
  const hint = locked ? null : promotionHintText(line.promotionHint, t);
  const priceCents = calculateItemPrice(line);
  // The badge gets what the line lost against its base: a base of 1200 cents and a price of 1000
  // give 200.
  const badge = lineDiscountBadge(line, calculateItemLineBaseCents(line) - priceCents, t);
  const choices = choicesOf(line);
  const customerPrice = !locked && line.customerPrice && !line.overrideUnitCents;
  // A plain line stays a single row until it is opened, and then shows the invitation to add a
  // note. Whatever else gets a place in the second row must be counted here too, or it stays
  // hidden while the line is closed.
  const isPlain = !(choices.length || measured || course || hint || customerPrice || note || badge);
  // The minus key then sets 0, so it shows the bin and is announced as delete.
  const isLast = quantity <= 1; // as what is weighed always is
  // With 2 pieces ordered and 3 in the cart, "+1" stands beside the name. Fewer pieces than were
  // ordered give a negative number, which is not shown.
  const joinedPieces = orderedPieces ? quantity - orderedPieces : 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: also when it takes another piece
  useEffect(
    () => (isOpen ? after(SCROLL_DELAY_MS, () => row.current?.scrollIntoView(INTO_SIGHT)) : undefined),
    [isOpen, quantity],
  );
  const pieces = measured ? (
    <>
      {measuredQty} <small>{product.unit}</small>
    </>
  ) : (
    quantity
  );
  // The first tap only opens the row. A second one leads to the editor for a measured line, as a
  // weight is not a count of pieces, and to the count dialog for any other.
  const pressPieces = () => {
    if (!isOpen) onOpen(line.key);
    else if (measured) onEdit(index);
    else setTyping(true);
  };
  return (
    <li ref={row} className={clsx(style.row, orderedPieces && style.ordered, isOpen && style.open)}>
      <SwipeRow icon={Trash2} label={t('delete')} onAction={() => setQuantity(0)}>
        <div className={style.line}>
          {locked ? (
            <span className={style.pieces}>{pieces}</span>
          ) : (
            <button
              type="button"
              className={style.pieces}
              aria-label={`${t('measured_qty_title')} ${measured || quantity} — ${product.name}`}
              onClick={pressPieces}
            >
              {pieces}
            </button>
          )}
          <button type="button" className={style.what} onClick={() => onEdit(index)}>
            <strong>
              {product.name}
              {joinedPieces > 0 && <b> +{joinedPieces}</b>}
            </strong>
            {(isOpen || !isPlain) && (
              <span className={style.about}>
                {choices.map((choice) => (
                  <span key={choice}>{choice}</span>
                ))}
                {measured && (
                  <span>
                    {measured} × <span className={style.unitPrice}>{unitPrice}</span>
                  </span>
                )}
                {course && <span className={style.course}>{courseName(course, t)}</span>}
                {hint && (
                  // Without the word it would read as if the dish could not be sold.
                  <span className={style.hint}>
                    <b>{t('promotion_badge')}</b> {hint}
                  </span>
                )}
                {customerPrice && <span className={style.customerPrice}>{t('customer_price_badge')}</span>}
                {note && <em>{note}</em>}
                {badge && <span className={style.off}>{badge}</span>}
                {isPlain && <span>{t('cart_item_note')}</span>}
              </span>
            )}
            <Money cents={(locked ? storedCents : null) ?? priceCents} bare />
          </button>
          {isOpen && (
            <span className={style.steps}>
              <button type="button" aria-label={isLast ? t('delete') : '− 1'} onClick={() => setQuantity(quantity - 1)}>
                {isLast ? <Trash2 /> : <Minus />}
              </button>
              {!measured && (
                <button type="button" aria-label="+ 1" onClick={() => setQuantity(quantity + 1)}>
                  <Plus />
                </button>
              )}
            </span>
          )}
        </div>
      </SwipeRow>
      {isTyping && (
        <CountDialog name={product.name} pieces={quantity} onChange={setQuantity} onClose={() => setTyping(false)} />
      )}
    </li>
  );
});
