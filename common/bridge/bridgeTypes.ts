import type { Answer, Calls, HostEvents, MainWindowCalls, MainWindowEvents } from './channels';
import type {
  DesktopPlatform,
  DesktopZibboLayout,
  IpcResult,
  MascotActivity,
  MascotActivityTarget,
  MascotMenuLabels,
  MascotPointerSample,
  ScreenPoint,
  ScreenshotLabels,
  ScreenshotSelection,
  SessionLook,
  UpdateOperationResult,
  UpdateState,
} from './payloads';

// The bridges to the host, as the pages see them. Pages read this file with `import type`, so neither it nor the files
// that it exports may contain code.

export type * from './channels';
export type * from './databaseRows';
export type * from './payloads';

export type Unsubscribe = () => void;

/** The main window's only way to the host: the global `desktopBridge`. */
export interface DesktopBridge {
  getPlatform(): DesktopPlatform;
  getVersion(): Promise<string>;
  /** Missing where the app can't update itself. */
  desktopUpdate?: {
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
  /** Resolves to a URL on the page's own origin that ends in the file's name. */
  servePdf(bytes: Uint8Array, fileName: string): Promise<IpcResult<string>>;
  showItemInFolder(path: string): Promise<unknown>;
  openFile(bytes: Uint8Array, fileName: string): Promise<IpcResult>;
  setTrafficLightPosition(x: number, y: number): Promise<unknown>;
  send(channel: string, payload?: unknown): void;
  invoke<Channel extends keyof MainWindowCalls>(
    channel: Channel,
    ...args: Parameters<Calls[Channel]>
  ): Promise<Answer<Channel>>;
  on<Event extends keyof MainWindowEvents>(event: Event, callback: (payload: HostEvents[Event]) => void): Unsubscribe;
}

/** The same global in the popups, with fewer members. */
export type PopupBridge = Pick<DesktopBridge, 'getPlatform' | 'copyImageToClipboard' | 'invoke' | 'on' | 'send'>;

/** The mascot window's only way to the host: the global `desktopZibboAPI`. */
export interface MascotBridge {
  getPlatform(): DesktopPlatform;
  getActivity(): Promise<MascotActivity>;
  onActivity(callback: (activity: MascotActivity) => void): Unsubscribe;
  getLayout(): Promise<DesktopZibboLayout>;
  onLayout(callback: (layout: DesktopZibboLayout) => void): Unsubscribe;
  isUserAway(): Promise<boolean>;
  onPointerSample(callback: (sample: MascotPointerSample) => void): Unsubscribe;
  onTheme(callback: (theme: SessionLook['theme']) => void): Unsubscribe;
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

/** The only way to the host for the page that covers the screen during a capture: the global `screenshotAPI`. */
export interface ScreenshotBridge {
  onScreenshotData(callback: (address: string) => void): void;
  onScreenshotLabels(callback: (labels: Partial<ScreenshotLabels>) => void): void;
  onSaveFailed(callback: (notice: string) => void): void;
  sendSelection(selection: ScreenshotSelection): void;
  downloadScreenshot(dataUrl: string): void;
}

declare global {
  interface Window {
    /** Present only in the desktop app. */
    desktopBridge?: DesktopBridge;
    /** Present only in the mascot's window. */
    desktopZibboAPI?: MascotBridge;
    /** Present only in the page that covers the screen during a capture. */
    screenshotAPI?: ScreenshotBridge;
  }
}
