/*
 * Draws one stock movement as a list item: when, what, why, by how much, and the quantity after
 * it. Lists hand renderMovementCard to map; the component behind it is what may use the language
 * hook.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { fmtDelta, fmtQty } from '../quantity.ts';
import style from './MovementCard.module.css';
import { fmtDateTime, reasonLabel, type StockMovement } from './movement.ts';

function MovementCard({ movement }: { movement: StockMovement }) {
  const t = useLanguageStore((state) => state.t);
  const { createdAt, productName, reason, quantityDelta, newQuantity } = movement;
  // A change of 0 is styled like one that went out.
  return (
    <li className={style.movement}>
      <time>{fmtDateTime(createdAt)}</time>
      <span className={style.about}>
        <b>{productName}</b>
        <small>{reasonLabel(reason, t)}</small>
      </span>
      <strong className={quantityDelta > 0 ? style.in : style.out}>{fmtDelta(quantityDelta)}</strong>
      <span className={style.then}>{`→ ${fmtQty(newQuantity)}`}</span>
    </li>
  );
}

/** One change of the stock, in a list of them. */
export const renderMovementCard = (movement: StockMovement) => <MovementCard key={movement.id} movement={movement} />;
