// What crosses the bridge between the pages and the host. Pages read this file with `import type`, so it imports
// nothing and holds no code.

/** The answer of the data, profile, session, device and file channels. They answer failures, they do not throw them. */
export type IpcResult<Data = undefined> =
  | { success: true; data?: Data; filePath?: string; tempPath?: string }
  | { success: false; error?: string; errorCode?: string; canceled?: boolean; cancelled?: boolean };

export type DesktopPlatform = 'darwin' | 'win32' | 'linux';

export interface UpdateState {
  supported: boolean;
  phase: 'unsupported' | 'idle' | 'checking' | 'available' | 'up-to-date' | 'downloading' | 'downloaded' | 'error';
  currentVersion: string;
  availableVersion?: string;
  releaseName?: string;
  releaseNotes?: string;
  releaseDate?: string;
  /** 0 to 100. */
  percent?: number;
  transferredBytes?: number;
  totalBytes?: number;
  bytesPerSecond?: number;
  errorCode?: 'network' | 'invalid-release' | 'download' | 'unknown';
}

export type UpdateOperationResult = { success: true } | { success: false; errorCode?: UpdateState['errorCode'] };

export interface DeviceInfo {
  id: string;
  name: string;
  platform: string;
  createdAt: string;
}

export type ProfileBootstrapStatus =
  | 'active'
  | 'signed-out'
  | 'refresh-required'
  | 'session-invalid'
  | 'verification-unavailable'
  | 'configuration-invalid'
  | 'secure-storage-unavailable'
  | 'legacy-profile-recovery'
  | 'legacy-profile-unreadable'
  | 'profile-error';

/** What the host found when it opened the account's local profile. */
export interface ProfileBootstrapState {
  status: ProfileBootstrapStatus;
  /** Only while active. */
  storageKind?: 'account' | 'legacy';
}

export interface SessionModelEntry {
  id: string;
  displayName: string;
  provider: string;
  [more: string]: unknown;
}

/** What the main window publishes for the popups. Signed out: empty lists and an empty current id. */
export interface DesktopSessionSnapshot {
  authenticated: boolean;
  catalog: SessionModelEntry[];
  pinnedModelIds: string[];
  availableApiModelIds: string[];
  currentModelId: string;
}

export type MascotActivityKind = 'ready' | 'thinking' | 'deep-thinking' | 'executing' | 'done' | 'error' | 'cancelled';

export interface MascotPresentation {
  mode: 'chat' | 'work';
  conversationId: string;
  title: string;
  detail: string | null;
  indicator: 'busy' | 'waiting' | 'paused' | 'done' | 'error' | 'stopped';
  status: string;
}

export interface MascotActivityUpdate {
  activity: MascotActivityKind;
  turnId: string | null;
  presentation: MascotPresentation | null;
}

export interface MascotActivity extends MascotActivityUpdate {
  locale: string;
  revision: number;
  /** Milliseconds since the epoch. */
  updatedAt: number;
}

export type Unsubscribe = () => void;

/** The main window's only way to the host: the global `desktopBridge`. */
export interface DesktopBridge {
  getPlatform(): DesktopPlatform;
  getVersion(): Promise<string>;
  desktopUpdate: {
    getState(): Promise<UpdateState>;
    check(): Promise<UpdateOperationResult>;
    download(): Promise<UpdateOperationResult>;
    restart(): Promise<UpdateOperationResult>;
    onStateChanged(callback: (state: UpdateState) => void): Unsubscribe;
    onOpen(callback: () => void): Unsubscribe;
  };
  copyImageToClipboard(bytes: Uint8Array): Promise<IpcResult>;
  saveImage(bytes: Uint8Array, defaultFileName: string): Promise<IpcResult>;
  saveFile(bytes: Uint8Array, defaultFileName: string, kind: string): Promise<IpcResult>;
  savePdf(html: string, defaultFileName: string): Promise<IpcResult>;
  copyFileToClipboard(bytes: Uint8Array, fileName: string, mimeType: string): Promise<IpcResult>;
  stageFile(bytes: Uint8Array, fileName: string, mimeType: string): Promise<IpcResult>;
  showItemInFolder(path: string): Promise<unknown>;
  openFile(bytes: Uint8Array, fileName: string): Promise<IpcResult>;
  setTrafficLightPosition(x: number, y: number): Promise<unknown>;
  send(channel: string, payload?: unknown): void;
  invoke<Answer = unknown>(channel: string, ...args: unknown[]): Promise<Answer>;
  // biome-ignore lint/suspicious/noExplicitAny: each channel has arguments of its own, which the listener names.
  on(channel: string, callback: (...args: any[]) => void): Unsubscribe;
}

/** The same global in the popups, with fewer members. */
export type PopupBridge = Pick<DesktopBridge, 'getPlatform' | 'copyImageToClipboard' | 'invoke' | 'on' | 'send'>;

export interface MascotLayout {
  /** From the window's left edge to the mascot's square. */
  petOffsetX: number;
  petSize: number;
  revision: number;
}

/** Where the pointer is while the mascot's window lets the mouse through, in the coordinates of its content. */
export interface MascotPointerSample {
  inside: boolean;
  clientX: number;
  clientY: number;
}

export interface ScreenPoint {
  x: number;
  y: number;
}

export interface MascotActivityTarget {
  conversationId: string;
  turnId: string;
}

export interface MascotMenuLabels {
  size: string;
  sizeSmall: string;
  sizeMedium: string;
  sizeLarge: string;
  resetPosition: string;
  openSettings: string;
  close: string;
}

/** The mascot window's only way to the host: the global `desktopZibboAPI`. */
export interface MascotBridge {
  getPlatform(): DesktopPlatform;
  getActivity(): Promise<MascotActivity>;
  onActivity(callback: (activity: MascotActivity) => void): Unsubscribe;
  getLayout(): Promise<MascotLayout>;
  onLayout(callback: (layout: MascotLayout) => void): Unsubscribe;
  onPointerSample(callback: (sample: MascotPointerSample) => void): Unsubscribe;
  beginDrag(point: ScreenPoint): void;
  dragTo(point: ScreenPoint): void;
  endDrag(): void;
  setMousePassthrough(ignoresMouse: boolean): void;
  openActivity(target: MascotActivityTarget): Promise<{ success: boolean }>;
  stopActivity(target: MascotActivityTarget): Promise<{ success: boolean; error?: string }>;
  setQuickAskVisible(isVisible: boolean): Promise<{ success: boolean }>;
  focusQuickAsk(): Promise<{ success: boolean }>;
  sendQuickAsk(payload: { text: string }): Promise<{ success: boolean; error?: string }>;
  showContextMenu(labels: MascotMenuLabels): Promise<void>;
}

declare global {
  interface Window {
    /** Present exactly when the page runs in the desktop app. */
    desktopBridge?: DesktopBridge;
    /** Present only in the mascot's window. */
    desktopZibboAPI?: MascotBridge;
  }
}
