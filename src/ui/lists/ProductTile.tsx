import clsx from 'clsx';
import { Info, Package } from 'lucide-react';
import { memo } from 'react';
import { Picture } from '../Picture.tsx';
import style from './ProductTile.module.css';

interface Props {
  name: string;
  /** "CHF 4.80", "ab CHF 4.50", "Betrag eingeben" */
  price: string;
  picture?: string | null | undefined;
  onPress: () => void;
  onInfo?: (() => void) | undefined;
  infoLabel?: string;
}

/** Drawn again only when its props change: keep the handlers the same from one drawing to the next. */
export const ProductTile = memo(function ProductTile({ name, price, picture, onPress, onInfo, infoLabel }: Props) {
  const longestWord = Math.max(...name.split(/[\s-]+/).map((word) => word.length));
  return (
    <div className={style.cell}>
      <button type="button" className={style.tile} onClick={onPress}>
        <span className={style.picture}>
          <Picture src={picture} instead={<Package />} />
        </span>
        <span className={clsx(style.name, longestWord >= 16 ? style.longer : longestWord >= 12 && style.long)}>
          {name}
        </span>
        <span className={clsx(style.price, price.length >= 13 && style.long)}>{price}</span>
      </button>
      {onInfo && (
        <button type="button" className={style.info} aria-label={`${infoLabel ?? 'Info'} — ${name}`} onClick={onInfo}>
          <Info />
        </button>
      )}
    </div>
  );
});
