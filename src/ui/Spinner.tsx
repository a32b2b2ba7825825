import clsx from 'clsx';
import style from './Spinner.module.css';

interface Props {
  /** Fills the place of what is being loaded. */
  large?: boolean;
  label?: string;
}

export function Spinner({ large, label }: Props) {
  if (!large)
    return (
      <span className={style.small} role={label && 'status'}>
        <span className={style.spinner} />
        {label}
      </span>
    );
  return (
    <div className={style.place} role="status">
      <span className={clsx(style.spinner, style.large)} />
      {label}
    </div>
  );
}
