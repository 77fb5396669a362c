import { readFileSync } from 'node:fs';

/** The columns of /proc/net/tcp that are needed here. */
const [FROM, TO, STATE, USER] = [1, 2, 3, 7];
const ESTABLISHED = '01';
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
  const isCaller = (/** @type {string[]} */ columns, prefix = '') =>
    columns[FROM] === prefix + from && columns[TO] === prefix + to && columns[STATE] === ESTABLISHED;
  const caller =
    readTable('/proc/net/tcp').find((columns) => isCaller(columns)) ??
    readTable('/proc/net/tcp6').find((columns) => isCaller(columns, MAPPED));
  return caller?.[USER];
}

/** @param {string} file */
function readTable(file) {
  try {
    const lines = readFileSync(file, 'utf8').split('\n');
    return lines.map((line) => line.trim().split(/\s+/));
  } catch {
    return []; // there may be no IPv6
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
