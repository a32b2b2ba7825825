/**
 * Devices that are really found at another port, or at another host and port, by "host:port". A standard port such as
 * 443 cannot be opened by everybody, so the demonstration's devices have others. ":5060" is a port on which the register
 * itself listens.
 */
export type DevicePorts = Record<string, number | string>;

export function whereItReallyIs(host: string, port: number, ports: DevicePorts = {}): { host: string; port: number } {
  const [otherPort, otherHost = host] = String(ports[`${host}:${port}`] ?? port)
    .split(':')
    .reverse();
  return { host: otherHost, port: Number(otherPort) };
}
