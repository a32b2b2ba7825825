/** A number from 0 to 255 without leading zeros, which some devices would read as another number. */
const GROUP = '(25[0-5]|2[0-4]\\d|1\\d\\d|[1-9]?\\d)';
const IP = new RegExp(`^${GROUP}(\\.${GROUP}){3}$`);

/** The typed address without blanks around it; undefined when it is none. */
export function readIp(text: string): string | undefined {
  const ip = text.trim();
  return IP.test(ip) ? ip : undefined;
}

export function readPort(text: string): number | undefined {
  const port = Number.parseInt(text.trim(), 10);
  return port >= 1 && port <= 65535 ? port : undefined;
}
