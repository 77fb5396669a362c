import { isJsonObject } from '../../../common/jsonObject';
import { parseWithPlainNames } from '../../../common/plainName';
import { createRequestGuard } from '../../foundation/account/createRequestGuard';
import { parseRfc3339UtcMs } from './parseRfc3339UtcMs';

export const REALTIME_RECONNECT_BASE_MS = 1_000;
export const REALTIME_RECONNECT_MAX_MS = 30_000;
export const REALTIME_READY_TIMEOUT_MS = 10_000;
export const REALTIME_PLANNED_LEAD_MIN_MS = 1_000;
export const REALTIME_PLANNED_LEAD_MAX_MS = 5_000;
/** In UTF-16 code units. */
export const REALTIME_MAX_FRAME = 128 * 1_024;
const MAX_BACKOFF_EXPONENT = 5;

/** Close codes with which the server refuses the token. */
const REFUSED_CODES = [1008, 4001];

export interface RealtimeEnvelope {
  type: string;
  payload: unknown;
}

interface RealtimeReady {
  protocolVersion: 1;
  authExpiresAt: string;
  reconnectAt: string;
  authExpiresAtMs: number;
  reconnectAtMs: number;
}

/** The part of a WebSocket that the connection uses. */
export interface RealtimeSocket {
  send(text: string): void;
  close(code?: number, reason?: string): void;
  addEventListener(type: 'open' | 'error', listener: () => void): void;
  addEventListener(type: 'message', listener: (event: { data: unknown }) => void): void;
  addEventListener(type: 'close', listener: (event: { code: number }) => void): void;
}

interface RealtimeOptions {
  socketURL(): string | null;
  accessToken(): string | null;
  createSocket(url: string): RealtimeSocket;
  /** Resolves to whether there is a new token. */
  refreshAccessToken(): Promise<boolean>;
  isOnline(): boolean;
  now(): number;
  random(): number;
  setTimer(run: () => void, delayMs: number): number;
  clearTimer(timer: number): void;
  onReady(ready: RealtimeReady): void;
  onEnvelope(envelope: RealtimeEnvelope): void;
  onAuthenticationRequired(): void;
  maxFrameBytes?: number;
}

type RealtimeState = 'stopped' | 'waiting' | 'connecting' | 'authenticating' | 'ready' | 'authentication-required';

type TimerName = 'reconnect' | 'ready' | 'planned';

/**
 * Keeps one socket open for the signed-in account. It only carries notices. The changes themselves are loaded by
 * requests.
 */
export class RealtimeConnection {
  private currentState: RealtimeState = 'stopped';
  private scope: string | null = null;
  private socket: RealtimeSocket | null = null;
  private readonly timers = new Map<TimerName, number>();
  private attempt = 0;
  private hasRefreshed = false;
  /** Token refreshes from before the latest start or stop are ignored. */
  private readonly refreshes = createRequestGuard();

  constructor(private readonly options: RealtimeOptions) {}

  get state(): RealtimeState {
    return this.currentState;
  }

  get retryAttempt(): number {
    return this.attempt;
  }

  get accountScope(): string | null {
    return this.scope;
  }

  start(accountScope: string): void {
    if (this.currentState !== 'stopped') {
      if (this.scope === accountScope) return;
      this.stop();
    }
    this.refreshes.forget();
    this.scope = accountScope;
    this.attempt = 0;
    this.hasRefreshed = false;
    this.currentState = 'waiting';
    this.openSocket();
  }

  stop(): void {
    this.refreshes.forget();
    this.clearTimers();
    this.scope = null;
    this.attempt = 0;
    this.currentState = 'stopped';
    this.dropSocket(1000, 'session ended');
  }

  handleOnline(): void {
    if (this.isAtRest() || this.socket || this.timers.has('reconnect')) return;
    this.scheduleReconnect();
  }

  handleOffline(): void {
    if (this.isAtRest()) return;
    this.clearTimers();
    this.currentState = 'waiting';
    this.dropSocket(1001, 'network offline');
  }

  private isAtRest(): boolean {
    return this.currentState === 'stopped' || this.currentState === 'authentication-required';
  }

  private openSocket(): void {
    if (this.isAtRest() || this.socket) return;
    if (!this.options.isOnline()) {
      this.currentState = 'waiting';
      return;
    }
    const token = this.options.accessToken();
    const socket = token ? this.createSocket() : null;
    if (!token) this.requireAuthentication();
    else if (socket) this.follow(socket, token);
    else this.scheduleReconnect();
  }

  private createSocket(): RealtimeSocket | null {
    const url = this.options.socketURL();
    try {
      return url ? this.options.createSocket(url) : null;
    } catch {
      return null; // Retried like any other failure.
    }
  }

  private follow(socket: RealtimeSocket, token: string): void {
    this.socket = socket;
    this.currentState = 'connecting';
    // Events of a socket that was replaced are ignored.
    const isCurrent = () => this.socket === socket;
    socket.addEventListener('open', () => {
      if (isCurrent()) this.authenticate(socket, token);
    });
    socket.addEventListener('message', ({ data }) => {
      if (isCurrent() && typeof data === 'string') this.readFrame(socket, data);
    });
    socket.addEventListener('close', ({ code }) => {
      if (isCurrent()) this.followClose(code);
    });
    socket.addEventListener('error', () => {
      if (isCurrent()) socket.close();
    });
  }

  private authenticate(socket: RealtimeSocket, token: string): void {
    try {
      socket.send(JSON.stringify({ type: 'auth', payload: { access_token: token } }));
    } catch {
      socket.close(1011, 'authentication send failed');
      return;
    }
    this.currentState = 'authenticating';
    this.arm('ready', REALTIME_READY_TIMEOUT_MS, () => {
      if (this.currentState !== 'authenticating') return;
      this.dropSocket(1013, 'realtime.ready timeout');
      this.scheduleReconnect();
    });
  }

  private readFrame(socket: RealtimeSocket, text: string): void {
    if (text.length > (this.options.maxFrameBytes ?? REALTIME_MAX_FRAME)) {
      socket.close(1009, 'frame too large');
      return;
    }
    let frame: unknown;
    try {
      frame = parseWithPlainNames(text);
    } catch {
      return; // Not a message of this protocol.
    }
    if (!isJsonObject(frame) || typeof frame.type !== 'string') return;
    if (frame.type === 'realtime.ready') {
      this.becomeReady(socket, frame);
      return;
    }
    if (this.currentState !== 'ready' || !Object.hasOwn(frame, 'payload')) return;
    const { type, payload } = frame;
    if (type === 'im.changed' && !(isJsonObject(payload) && Object.keys(payload).length === 0)) return;
    this.options.onEnvelope({ type, payload });
  }

  private becomeReady(socket: RealtimeSocket, frame: Record<string, unknown>): void {
    if (this.currentState !== 'authenticating') {
      socket.close(1002, 'unexpected realtime.ready');
      return;
    }
    const ready = parseReady(frame, this.options.now());
    if (!ready) {
      socket.close(1002, 'invalid realtime.ready');
      return;
    }
    this.disarm('ready');
    this.attempt = 0;
    this.hasRefreshed = false;
    this.currentState = 'ready';
    this.schedulePlannedReconnect(ready.reconnectAtMs);
    this.options.onReady(ready);
  }

  /** Reconnects shortly before the server's deadline, at a random time, so that not all clients do it at once. */
  private schedulePlannedReconnect(reconnectAtMs: number): void {
    const spread = REALTIME_PLANNED_LEAD_MAX_MS - REALTIME_PLANNED_LEAD_MIN_MS;
    const leadMs = REALTIME_PLANNED_LEAD_MIN_MS + Math.floor(this.chance() * spread);
    this.arm('planned', Math.max(0, reconnectAtMs - this.options.now() - leadMs), () => {
      if (this.currentState !== 'ready') return;
      this.currentState = 'waiting';
      this.dropSocket(1000, 'scheduled reconnect');
      this.openSocket();
    });
  }

  private followClose(code: number): void {
    this.socket = null;
    this.disarm('ready');
    this.disarm('planned');
    if (this.isAtRest()) return;
    this.currentState = 'waiting';
    if (REFUSED_CODES.includes(code)) void this.refreshAndReconnect();
    else this.scheduleReconnect();
  }

  /** Exponential backoff with jitter. */
  private scheduleReconnect(): void {
    if (this.isAtRest() || this.timers.has('reconnect')) return;
    this.currentState = 'waiting';
    if (!this.options.isOnline()) return;
    const capMs = Math.min(
      REALTIME_RECONNECT_MAX_MS,
      REALTIME_RECONNECT_BASE_MS * 2 ** Math.min(this.attempt, MAX_BACKOFF_EXPONENT),
    );
    const delayMs = REALTIME_RECONNECT_BASE_MS + Math.floor(this.chance() * (capMs - REALTIME_RECONNECT_BASE_MS));
    this.attempt += 1;
    this.arm('reconnect', delayMs, () => this.openSocket());
  }

  /**
   * Renews the token, but only once until the next successful connection. If the server refuses the new one, too, gives
   * up.
   */
  private async refreshAndReconnect(): Promise<void> {
    if (this.hasRefreshed) return this.requireAuthentication();
    this.hasRefreshed = true;
    const isWanted = this.refreshes.begin();
    const isRenewed = await this.options.refreshAccessToken().catch(() => false);
    if (!isWanted() || this.isAtRest()) return;
    if (isRenewed) this.scheduleReconnect();
    else this.requireAuthentication();
  }

  private requireAuthentication(): void {
    if (this.currentState === 'authentication-required') return;
    this.clearTimers();
    this.currentState = 'authentication-required';
    this.dropSocket(1000, 'authentication required');
    this.options.onAuthenticationRequired();
  }

  private dropSocket(code: number, reason: string): void {
    const { socket } = this;
    this.socket = null;
    socket?.close(code, reason);
  }

  private chance(): number {
    return Math.min(1, Math.max(0, this.options.random()));
  }

  private arm(name: TimerName, delayMs: number, run: () => void): void {
    this.disarm(name);
    const timer = this.options.setTimer(() => {
      if (this.timers.get(name) !== timer) return;
      this.timers.delete(name);
      run();
    }, delayMs);
    this.timers.set(name, timer);
  }

  private disarm(name: TimerName): void {
    const timer = this.timers.get(name);
    if (timer !== undefined) this.options.clearTimer(timer);
    this.timers.delete(name);
  }

  private clearTimers(): void {
    for (const name of [...this.timers.keys()]) this.disarm(name);
  }
}

function parseReady({ type: _type, payload, ...rest }: Record<string, unknown>, nowMs: number): RealtimeReady | null {
  if (Object.keys(rest).length > 0 || !isJsonObject(payload) || Object.keys(payload).length !== 3) return null;
  const { protocol_version, auth_expires_at, reconnect_at } = payload;
  if (protocol_version !== 1 || typeof auth_expires_at !== 'string' || typeof reconnect_at !== 'string') return null;
  const authExpiresAtMs = parseRfc3339UtcMs(auth_expires_at);
  const reconnectAtMs = parseRfc3339UtcMs(reconnect_at);
  if (authExpiresAtMs === null || reconnectAtMs === null) return null;
  if (reconnectAtMs <= nowMs || reconnectAtMs > authExpiresAtMs) return null;
  const texts = { authExpiresAt: auth_expires_at, reconnectAt: reconnect_at };
  return { protocolVersion: 1, ...texts, authExpiresAtMs, reconnectAtMs };
}
