import { readFileSync } from 'node:fs';

/** In /proc/net/tcp, an open connection, three columns that don't matter here, and the user. */
const OPEN_BY_USER = '01 \\S+ \\S+ \\S+ +(\\d+)';
/** Begins the IPv4 addresses in /proc/net/tcp6. */
const MAPPED = '0000000000000000FFFF0000';

/**
 * Returns whether a new connection over loopback comes from a process of the same user as this one. Every user of the
 * machine can reach an open port.
 * @param {Pick<import('node:net').Socket, 'remoteAddress' | 'remotePort' | 'localAddress' | 'localPort'>} socket
 */
export function isFromOwnUser({ remoteAddress, remotePort, localAddress, localPort }) {
  const from = toEnd(remoteAddress, remotePort);
  const to = toEnd(localAddress, localPort);
  if (!from || !to) return false; // closed by now
  // Once more if it isn't found: the system can skip a line when another connection closes while the list is read.
  const user = findUser(from, to) ?? findUser(from, to);
  return user !== undefined && Number(user) === process.getuid?.();
}

/**
 * The system lists both ends of a connection, each with its user. The caller's end is the one that leads here. Compares
 * the addresses, too: other users can connect from the same port at another address of this machine. The user of a
 * closed end is always listed as root.
 * @param {string} from
 * @param {string} to
 */
function findUser(from, to) {
  return (
    findLine('/proc/net/tcp', `${from} ${to} ${OPEN_BY_USER}`) ??
    findLine('/proc/net/tcp6', `${MAPPED}${from} ${MAPPED}${to} ${OPEN_BY_USER}`)
  );
}

/** @param {string} file @param {string} pattern */
function findLine(file, pattern) {
  try {
    return new RegExp(pattern).exec(readFileSync(file, 'utf8'))?.[1];
  } catch {
    return undefined; // there may be no IPv6
  }
}

/**
 * Returns one end of a connection as it is listed, such as "0100007F:1F90" for port 8080 of 127.0.0.1.
 * @param {string | undefined} address
 * @param {number | undefined} port
 */
function toEnd(address, port) {
  if (!address || !port) return undefined;
  const bytes = Buffer.from(address.split('.').map(Number)).reverse();
  return `${bytes.toString('hex')}:${port.toString(16).padStart(4, '0')}`.toUpperCase();
}
