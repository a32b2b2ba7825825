import clsx from 'clsx';
import style from './Connections.module.css';

/** How a terminal stands with its provider. */
export const TerminalState = ({ label, text, isGood }: { label: string; text: string; isGood: boolean }) => (
  <p className={clsx(style.state, isGood && style.good)}>
    {label}
    <strong>{text}</strong>
  </p>
);
