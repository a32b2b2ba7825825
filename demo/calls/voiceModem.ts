// A voice modem on the shop's telephone line, plugged into the register: text goes in and comes out as over a cable.

type World = { now: () => number };

const hex = (bytes: number[]): string =>
  bytes
    .map((byte) => byte.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase();
const bytesOf = (text: string): number[] => [...text].map((letter) => letter.charCodeAt(0));

/** A message of the exchange, with its length and its check sum. */
function sealed(type: number, content: number[]): string {
  const bytes = [type, content.length, ...content];
  return hex([...bytes, (256 - (bytes.reduce((sum, byte) => sum + byte, 0) % 256)) % 256]);
}

export class VoiceModem {
  /** How the exchange sends who calls: the modem understands only the way that its country code stands for. */
  line: 'bell' | 'etsi' = 'bell';
  /** With one number only, or with several parameters. */
  message: 'SDMF' | 'MDMF' = 'MDMF';
  /** It hangs, and answers nothing. */
  isSilent = false;
  ringEveryMs = 5000;
  /** Hears what the modem says. */
  onText: (text: string) => void = () => {};
  readonly #now: () => number;
  #typed = '';
  #echoes = true;
  #gci = '';
  #reportsCallers = false;
  #ringing: ReturnType<typeof setInterval> | undefined;

  constructor({ now }: World) {
    this.#now = now;
  }

  /** What the register sends. */
  receive(text: string): void {
    if (this.isSilent) return;
    if (this.#echoes) this.onText(text);
    const commands = (this.#typed + text).split('\r');
    this.#typed = commands.pop() ?? '';
    for (const command of commands) this.#say(this.#obey(command.trim()) ? 'OK' : 'ERROR');
  }

  #say(line: string): void {
    if (!this.isSilent) this.onText(`\r\n${line}\r\n`);
  }

  #obey(command: string): boolean {
    const gci = /^AT\+GCI=([0-9A-F]{2})$/.exec(command)?.[1];
    if (gci) this.#gci = gci;
    else if (command === 'ATZ') [this.#echoes, this.#gci, this.#reportsCallers] = [true, '', false];
    else if (command === 'ATE0') this.#echoes = false;
    else if (command === 'AT+VCID=2') this.#reportsCallers = true;
    else return command === 'ATS0=0';
    return true;
  }

  /** Somebody calls, and rings until they hang up; without a number, it is withheld. */
  ring(phone: string): void {
    this.hangUp();
    this.#say('RING');
    if (this.#reportsCallers && this.#gci === { bell: 'B5', etsi: 'A6' }[this.line]) this.#say(this.#callerId(phone));
    this.#ringing = setInterval(() => this.#say('RING'), this.ringEveryMs);
    this.#ringing.unref();
  }

  hangUp(): void {
    clearInterval(this.#ringing);
  }

  #callerId(phone: string): string {
    const time = new Date(this.#now());
    const numbers = [time.getMonth() + 1, time.getDate(), time.getHours(), time.getMinutes()];
    const at = bytesOf(numbers.map((number) => String(number).padStart(2, '0')).join(''));
    if (this.message === 'SDMF') return sealed(0x04, [...at, ...bytesOf(phone || 'P')]);
    const parameter = (type: number, value: number[]) => [type, value.length, ...value];
    return sealed(0x80, [...parameter(1, at), ...(phone ? parameter(2, bytesOf(phone)) : parameter(4, bytesOf('P')))]);
  }
}
