import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import type { Cloud } from '../local-cloud/startCloud';

/**
 * Starts a connection to the cloud that can be cut. Start an app with the returned `cloud` to send everything through
 * it.
 */
export async function startLine(cloud: Cloud) {
  const sockets = new Set<Socket>();
  let isBroken = false;
  const server = createServer((near) => {
    const far = connect(Number(new URL(cloud.url).port), '127.0.0.1');
    for (const [socket, other] of [
      [near, far],
      [far, near],
    ] as const) {
      sockets.add(socket);
      socket.on('error', () => {});
      socket.on('close', () => {
        sockets.delete(socket);
        other.destroy();
      });
    }
    if (isBroken) near.resetAndDestroy();
    else near.pipe(far).pipe(near);
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const cut = () => {
    isBroken = true;
    for (const socket of sockets) socket.resetAndDestroy();
  };
  return {
    cloud: { ...cloud, url } as Cloud,
    /** Cuts all requests in the middle, and refuses new ones until `mend`. */
    cut,
    mend() {
      isBroken = false;
    },
    close() {
      cut();
      server.close();
    },
  };
}
