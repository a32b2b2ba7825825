import style from './Hint.module.css';

/** A sentence that explains what stands above it. */
export const Hint = ({ text }: { text: string }) => <p className={style.hint}>{text}</p>;
