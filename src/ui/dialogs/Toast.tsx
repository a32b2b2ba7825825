import style from './Toast.module.css';

/** Tells something that needs no answer, and goes by itself: taps reach what lies below it. Shown by `showToast`. */
export const Toast = ({ text }: { text: string }) => <p className={style.toast}>{text}</p>;
