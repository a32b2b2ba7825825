import { eanBars, withCheckDigit } from './eanBars.ts';
import style from './LabelPreview.module.css';
import { labelDigits, labelName, labelPrice, type ProductLabel, priceLeft } from './productLabel.ts';

/** The label as it will come out, dot for dot. */
export function LabelPreview({ name, ean, price }: ProductLabel) {
  const digits = labelDigits(ean);
  return (
    <div className={style.label}>
      <span className={style.name}>{labelName(name)}</span>
      {digits && <Barcode code={withCheckDigit(digits)} />}
      {price !== undefined && (
        <span className={style.price} style={{ left: priceLeft(price) }}>
          {labelPrice(price)}
        </span>
      )}
    </div>
  );
}

function Barcode({ code }: { code: string }) {
  const bars = eanBars(code);
  const path = [...bars.matchAll(/1+/g)].map(({ 0: bar, index }) => `M${index} 0h${bar.length}v1h-${bar.length}z`);
  return (
    <span className={style.code} style={{ width: bars.length * 2 }}>
      <svg viewBox={`0 0 ${bars.length} 1`} preserveAspectRatio="none" aria-hidden="true">
        <path d={path.join('')} />
      </svg>
      {code}
    </span>
  );
}
