import { readFileSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';

/** The columns of /proc/net/tcp that are needed here. */
const [FROM, TO, USER] = [1, 2, 7];

/**
 * Returns whether a request comes from a process of the user who runs the cloud, such as the app or the user's browser.
 * Every user of the machine can reach the cloud's port.
 */
export function isFromOwnUser({ socket }: IncomingMessage): boolean {
  const { remotePort, localPort } = socket;
  if (!remotePort || !localPort) return false; // a Unix socket, through which another cloud may forward any request
  const hasPort = (address = '', port: number) => Number.parseInt(address.split(':')[1] ?? '', 16) === port;
  // The system lists both ends of the connection, each with its user. The caller's end is the one that leads here.
  const connections = readFileSync('/proc/net/tcp', 'utf8').split('\n');
  const caller = connections
    .map((line) => line.trim().split(/\s+/))
    .find((columns) => hasPort(columns[FROM], remotePort) && hasPort(columns[TO], localPort));
  return Number(caller?.[USER]) === process.getuid?.();
}
