import { Info, Package } from 'lucide-react';
import { memo } from 'react';
import { FittedText } from '../FittedText.tsx';
import { Picture } from '../Picture.tsx';
import style from './ProductTile.module.css';

interface Props {
  /** In px: the name and the price are as wide as there is room. */
  width: number;
  name: string;
  /** "CHF 4.80", "ab CHF 4.50", "Betrag eingeben" */
  price: string;
  picture?: string | null | undefined;
  onPress: () => void;
  onInfo?: (() => void) | undefined;
  infoLabel?: string;
}

/** Letters of 15 px, which grow with a tile that is larger than usual. */
const sizeOn = (width: number): number => Math.min(26, Math.max(15, width / 10.3));

/** Drawn again only when its props change: keep the handlers the same from one drawing to the next. */
export const ProductTile = memo(function ProductTile(props: Props) {
  const { width, name, price, picture, onPress, onInfo, infoLabel } = props;
  const size = sizeOn(width);
  const smallest = 12 / size;
  return (
    <div className={style.cell}>
      <button type="button" className={style.tile} style={{ fontSize: size }} onClick={onPress}>
        <span className={style.picture}>
          <Picture src={picture} instead={<Package />} />
        </span>
        <span className={style.name}>
          <FittedText text={name} room={(width - 14) / size} oneLineFrom={100} widest={95} smallest={smallest} />
        </span>
        <span className={style.price}>
          <FittedText
            text={price}
            weight={500}
            room={(width - (onInfo ? 33 : 14)) / size}
            oneLineFrom={undefined}
            widest={80}
            smallest={smallest}
          />
        </span>
      </button>
      {onInfo && (
        <button type="button" className={style.info} aria-label={`${infoLabel ?? 'Info'} — ${name}`} onClick={onInfo}>
          <Info />
        </button>
      )}
    </div>
  );
});
