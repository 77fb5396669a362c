import type { IncomingMessage, Server } from 'node:http';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Account } from './accounts';
import type { CloudData } from './cloudData';
import { isCalledByLoopbackName, isFromApp, textOf } from './http';
import { authorize, type Claims } from './tokens';

const REFUSED_TOKEN = 4001;
const MAX_FRAME_BYTES = 16 * 1024;

interface Listener {
  account: Account;
  sessionId: string;
}

/** The WebSockets at "/ws". They carry only notices. The app then loads the changes over REST. */
export function openSockets(server: Server, data: CloudData) {
  const listeners = new Map<WebSocket, Listener>();
  const sockets = new WebSocketServer({
    server,
    path: '/ws',
    maxPayload: MAX_FRAME_BYTES,
    verifyClient: ({ req }: { req: IncomingMessage }) => isCalledByLoopbackName(req) && isFromApp(req),
  });

  sockets.on('connection', (socket) => {
    socket.on('error', () => socket.terminate());
    socket.on('close', () => listeners.delete(socket));
    socket.once('message', (frame) => {
      try {
        const { account, sessionId, claims } = authorize(data, `Bearer ${readToken(String(frame))}`);
        listeners.set(socket, { account, sessionId });
        send(socket, 'realtime.ready', readyPayload(claims));
      } catch {
        socket.close(REFUSED_TOKEN, 'unknown or expired token');
      }
    });
  });

  return {
    /** Sends a notice to every open window of the account. */
    notify({ id }: Pick<Account, 'id'>, type: string, payload: object): void {
      for (const [socket, { account }] of listeners) if (account.id === id) send(socket, type, payload);
    },
    /** Call this after a sign-out. */
    closeEndedSessions(): void {
      for (const [socket, { account, sessionId }] of listeners) {
        if (!account.sessions.has(sessionId)) socket.close(REFUSED_TOKEN, 'session ended');
      }
    },
    /** Closes all sockets. Otherwise the server would wait for them forever. */
    close(): void {
      for (const socket of sockets.clients) socket.terminate();
      sockets.close();
    },
  };
}

function send(socket: WebSocket, type: string, payload: object): void {
  socket.send(JSON.stringify({ type, payload }));
}

function readToken(frame: string): string {
  const { type, payload } = JSON.parse(frame) as { type?: unknown; payload?: { access_token?: unknown } };
  return type === 'auth' ? textOf(payload?.access_token) : '';
}

/** Makes clients reconnect a minute before their token expires. */
function readyPayload({ exp }: Claims) {
  const reconnectAtMs = Math.min(exp * 1000, Math.max(Date.now() + 5_000, exp * 1000 - 60_000));
  return {
    protocol_version: 1,
    auth_expires_at: new Date(exp * 1000).toISOString(),
    reconnect_at: new Date(reconnectAtMs).toISOString(),
  };
}
