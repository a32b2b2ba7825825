/** What a receipt printer understands of the bytes that it gets. */
export type PrinterCommand =
  | { does: 'reset' | 'newLine' | 'cut' | 'openDrawer' | 'beep' }
  | { does: 'print'; text: string }
  | { does: 'align'; side: 'left' | 'center' | 'right' }
  | { does: 'bold'; on: boolean }
  | { does: 'enlarge'; width: number; height: number }
  | { does: 'feed'; lines: number }
  /** One bit a dot, rows in whole bytes. */
  | { does: 'image'; width: number; height: number; dots: Uint8Array }
  | { does: 'qrCode'; text: string; moduleSize: number }
  | { does: 'barcode'; text: string; height: number; moduleWidth: number; withText: boolean };

/** Code page 437 from 128 on. */
const UPPER_HALF =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00a0';

const SIDES = ['left', 'center', 'right'] as const;

/** Commands with parameters that change nothing on this paper, and their whole length. */
const IGNORED: Record<number, Record<number, number>> = {
  27: { 116: 3, 82: 3, 77: 3, 45: 3, 50: 2, 51: 3, 32: 3, 61: 3 },
  28: { 46: 2, 38: 2 },
  29: { 66: 3, 76: 4, 87: 4, 102: 3 },
};

/** Reads ESC/POS as the printers do: an unknown command is passed over, and its parameters print as text. */
export function readEscpos(bytes: Uint8Array): PrinterCommand[] {
  const commands: PrinterCommand[] = [];
  const barcode = { height: 162, moduleWidth: 3, withText: false };
  let qr = { text: '', moduleSize: 3 };
  let at = 0;

  /** Adds what the next bytes mean and moves on behind them. */
  const take = (length: number, command?: PrinterCommand) => {
    if (command) commands.push(command);
    at += length;
  };
  const print = (text: string) => {
    const last = commands.at(-1);
    if (last?.does === 'print') last.text += text;
    else commands.push({ does: 'print', text });
    at++;
  };

  while (at < bytes.length) {
    const [lead = 0, code = 0, a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = bytes.subarray(at, at + 8);
    const ignored = IGNORED[lead]?.[code];
    if (ignored) take(ignored);
    else if (lead === 10) take(1, { does: 'newLine' });
    else if (lead === 27) {
      if (code === 64) take(2, { does: 'reset' });
      else if (code === 97) take(3, { does: 'align', side: SIDES[a % 48] ?? 'left' });
      else if (code === 69) take(3, { does: 'bold', on: a % 2 === 1 });
      else if (code === 33) {
        // One byte for everything: it also ends bold letters.
        commands.push({ does: 'bold', on: (a & 8) > 0 });
        take(3, { does: 'enlarge', width: a & 32 ? 2 : 1, height: a & 16 ? 2 : 1 });
      } else if (code === 100) take(3, { does: 'feed', lines: a });
      else if (code === 112) take(5, { does: 'openDrawer' });
      else if (code === 66) take(4, { does: 'beep' });
      else take(2);
    } else if (lead === 29) {
      if (code === 33) take(3, { does: 'enlarge', width: (a >> 4) + 1, height: (a & 7) + 1 });
      else if (code === 86) take(a >= 65 ? 4 : 3, { does: 'cut' });
      else if (code === 72) take(3, void Object.assign(barcode, { withText: a > 0 }));
      else if (code === 104) take(3, void Object.assign(barcode, { height: a }));
      else if (code === 119) take(3, void Object.assign(barcode, { moduleWidth: a }));
      else if (code === 107) {
        const data = bytes.subarray(at + 4, at + 4 + b);
        // The first two bytes of CODE128 choose its set of characters.
        take(4 + b, { does: 'barcode', text: String.fromCharCode(...data.subarray(2)), ...barcode });
      } else if (code === 118) {
        const row = c + 256 * d;
        const height = e + 256 * f;
        const dots = bytes.slice(at + 8, at + 8 + row * height);
        take(8 + dots.length, { does: 'image', width: row * 8, height, dots });
      } else if (code === 40) {
        const data = bytes.subarray(at + 5, at + 5 + b + 256 * c);
        const [, job, value = 0] = data;
        if (job === 67) qr = { ...qr, moduleSize: value };
        if (job === 80) qr = { ...qr, text: new TextDecoder().decode(data.subarray(3)) };
        take(5 + data.length, job === 81 ? { does: 'qrCode', ...qr } : undefined);
      } else take(2);
    } else if (lead < 32) take(1);
    else print(lead < 128 ? String.fromCharCode(lead) : (UPPER_HALF[lead - 128] ?? ''));
  }
  return commands;
}
