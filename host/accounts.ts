import { readFileSync } from 'node:fs';
import type { Socket } from 'node:net';

/** An address as the system's lists of connections write it: "127.0.0.1", 80 is "0100007F:0050". */
const listed = (address = '', port = 0): string =>
  [...address.replace('::ffff:', '').split('.').reverse(), port >> 8, port & 255]
    .map((byte) => Number(byte).toString(16).toUpperCase().padStart(2, '0'))
    .join('')
    .replace(/.{4}$/, ':$&');

/** What Linux tells of each connection: both its ends, the account at the near one, and 0 once nobody holds it. */
function connections(): { near: string; far: string; account: number; held: boolean }[] {
  return ['tcp', 'tcp6'].flatMap((name) => {
    let list = '';
    try {
      list = readFileSync(`/proc/net/${name}`, 'utf8');
    } catch {
      // Another system, or one without this kind of address.
    }
    return list
      .split('\n')
      .slice(1)
      .map((line) => line.trim().split(/\s+/))
      .map(([, near = '', far = '', , , , , account, , inode]) => ({
        near: near.replace(/^0{16}FFFF0000/, ''),
        far: far.replace(/^0{16}FFFF0000/, ''),
        account: Number(account),
        held: inode !== '0',
      }));
  });
}

/**
 * Whether a connection on this device comes from the host's own account, or from the administrator's. Every account can
 * reach the host's port, and any program can claim to be the register page. Where the system does not tell, all may.
 */
export function isOwnAccount({ remoteAddress, remotePort, localAddress, localPort }: Socket): boolean {
  if (!remotePort || !localPort) return false; // it has ended
  const known = connections();
  const here = listed(localAddress, localPort);
  const there = listed(remoteAddress, remotePort);
  // The host itself is in the list of every system that keeps one.
  if (!known.some(({ near }) => near === here)) return true;
  const other = known.find(({ near, far }) => near === there && far === here);
  // A program that has left already would count as the administrator's.
  return !!other?.held && [0, process.getuid?.()].includes(other.account);
}
