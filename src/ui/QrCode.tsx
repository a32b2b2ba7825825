import { QRCodeSVG } from 'qrcode.react';
import style from './QrCode.module.css';
import { Spinner } from './Spinner.tsx';

interface Props {
  /** An empty one is still on its way. */
  value: string;
  size: number;
}

/** A code for somebody's phone. */
export const QrCode = ({ value, size }: Props) => (
  <div className={style.plate}>
    <div className={style.code} style={{ width: size, height: size }}>
      {value ? <QRCodeSVG value={value} size={size} /> : <Spinner large />}
    </div>
  </div>
);
