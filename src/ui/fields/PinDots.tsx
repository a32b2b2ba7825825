import clsx from 'clsx';
import style from './PinDots.module.css';

/** How many of a PIN's four digits are typed. */
export function PinDots({ filled }: { filled: number }) {
  return (
    <div className={style.dots} role="img" aria-label={`${filled} / 4`}>
      {[1, 2, 3, 4].map((digit) => (
        <i key={digit} className={clsx(digit <= filled && style.filled)} />
      ))}
    </div>
  );
}
