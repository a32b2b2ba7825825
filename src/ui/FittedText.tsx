import { type ReactNode, useSyncExternalStore } from 'react';
import style from './FittedText.module.css';
import { fitText, type Place, type TextWidth } from './fitText.ts';

const UNDER_A_SIGN = { oneLineFrom: 70, widest: 86, smallest: 1 };

const SIZE = 100;
const fontOf = (weight: number): string => `${weight} ${SIZE}px Archivo`;

let fontIsThere = false;
const isFontThere = (): boolean => {
  fontIsThere ||= document.fonts.check(fontOf(500));
  return fontIsThere;
};
function awaitFont(told: () => void): () => void {
  if (!fontIsThere) document.fonts.load(fontOf(500)).then(told, () => {});
  return () => {};
}

let canvas: HTMLCanvasElement | undefined;
const widthAt =
  (weight: number, text: string) =>
  (stretch: CanvasFontStretch): number => {
    canvas ??= document.createElement('canvas');
    const pen = canvas.getContext('2d');
    if (!pen) return 0;
    pen.font = fontOf(weight);
    pen.fontStretch = stretch;
    pen.wordSpacing = '8px'; // as the page has it
    return (pen.measureText(text).width / SIZE) * 1.01; // a browser rounds up before it breaks a line
  };
const measured = new Map<string, TextWidth>();

/** Each text is measured once. All figures are as wide as a 0, so one price stands for many. */
function measure(weight: number, text: string): TextWidth {
  const sample = text.replace(/\d/g, '0');
  const known = measured.get(weight + sample);
  if (known) return known;
  const width = widthAt(weight, sample);
  const found = { narrowest: width('extra-condensed'), usual: width('normal') };
  measured.set(weight + sample, found);
  return found;
}

interface Props extends Partial<Place> {
  text: string;
  /** Length of a line, in the size of the letters. */
  room: number;
  weight?: number;
}

/** A text in a narrow place, such as below a sign: its letters get narrower before they get smaller. */
export function FittedText({ text, weight = 600, ...place }: Props): ReactNode {
  if (!useSyncExternalStore(awaitFont, isFontThere)) return <span>{text}</span>;
  const fitted = fitText(text, { ...UNDER_A_SIGN, ...place }, (line) => measure(weight, line));
  return (
    <span className={style.text} style={{ fontStretch: `${fitted.stretch}%`, fontSize: `${fitted.size}em` }}>
      {fitted.text}
    </span>
  );
}
