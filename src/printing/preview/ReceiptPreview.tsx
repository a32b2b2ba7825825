import clsx from 'clsx';
import { QRCodeSVG } from 'qrcode.react';
import { useMemo } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { Picture } from '../../ui/Picture.tsx';
import { padColumns, sepLine } from '../escposBuilder.ts';
import style from './ReceiptPreview.module.css';
import { buildReceiptLines, type ReceiptLine, type ReceiptPreviewOptions } from './receiptLines.ts';

interface Props extends Omit<ReceiptPreviewOptions, 't'> {
  order: OrderRecord;
}

const STAMP_KEYS = new Map([
  ['CANCELLED', 'tickets_wm_storno'],
  ['CANCELED', 'tickets_wm_storno'],
  ['REFUNDED', 'tickets_wm_return'],
  ['PARTIALLY_REFUNDED', 'tickets_wm_return'],
]);

/** A receipt on the screen as the printer gives it out, stamped when the order was cancelled or given back. */
export function ReceiptPreview({ order, restaurantName, restaurantAddress, restaurantPhone, receiptSettings }: Props) {
  const t = useLanguageStore((state) => state.tPrint);
  const lines = useMemo(
    () => buildReceiptLines(order, { restaurantName, restaurantAddress, restaurantPhone, receiptSettings, t }),
    [order, restaurantName, restaurantAddress, restaurantPhone, receiptSettings, t],
  );
  const stampKey = STAMP_KEYS.get(order.status?.toUpperCase() ?? '');
  return (
    <div className={style.paper}>
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place alone, and holds no state
        <PaperLine key={index} line={line} />
      ))}
      {stampKey && <strong className={style.stamp}>{t(stampKey)}</strong>}
    </div>
  );
}

function PaperLine({ line }: { line: ReceiptLine }) {
  switch (line.kind) {
    case 'logo':
      return <Picture className={style.logo} src={line.url} />;
    case 'blank':
      return <div className={style.line} />;
    case 'separator':
      return (
        <div className={style.line} aria-hidden>
          {sepLine(line.char)}
        </div>
      );
    case 'qr':
      return <QRCodeSVG className={style.qr} value={line.data} size={110} />;
    case 'barcode':
      return (
        <div className={style.barcode}>
          <span aria-hidden>‖▮▮▮▮▮▮▮▮▮▮▮▮‖</span>
          {line.data}
        </div>
      );
    case 'text':
      return <Letters {...line} />;
    case 'columns':
      return <Letters {...line} text={padColumns(line.left, line.right)} />;
  }
}

interface LettersProps {
  text: string;
  bold?: boolean;
  center?: boolean;
  size?: 'double' | 'big';
}

const Letters = ({ text, bold, center, size }: LettersProps) => (
  <div className={clsx(style.line, bold && style.bold, center && style.center, size && style[size])}>
    <span>{text}</span>
  </div>
);
