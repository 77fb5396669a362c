import type { BridgeLink } from '../platform/platform';
import { createAllowList } from './allowList';
import type { DesktopBridge, DesktopPlatform, IpcResult } from './bridgeTypes';

const MEGABYTE = 1024 * 1024;
const TEMPORARY_FILE_LIMIT = { bytes: 50 * MEGABYTE, message: 'Temporary file exceeds the 50 MB limit' };
const GENERATED_DOCUMENT_LIMIT = { bytes: 25 * MEGABYTE, message: 'Generated document exceeds the 25 MB limit' };

// The channels of the popups stand here too, but the host refuses them from the main window.
const mayInvoke = createAllowList([
  'app:get-version',
  'app:set-login-item',
  'app:get-login-item',
  'window:set-traffic-light-position',
  'desktop-update:get-state',
  'desktop-update:check',
  'desktop-update:download',
  'desktop-update:restart',
  'desktop-zibbo:update-preferences',
  'desktop-zibbo:reset-position',
  'desktop-zibbo:update-activity',
  'desktop-zibbo:consume-pending-activity',
  'desktop-profile:get-bootstrap-state',
  'desktop-profile:acknowledge-ready',
  'desktop-profile:relaunch',
  'desktop-profile:provision-current',
  'auth-storage:get',
  'auth-storage:set',
  'auth-storage:remove',
  'auth-storage:clear',
  'clipboard:copy-image',
  'screen:start-capture',
  'desktop-session:update',
  'desktop-session:get',
  'device:get-info',
  'device:set-name',
  'quick-ask:hide',
  'quick-ask:send-message',
  'quick-ask:resize',
  'quick-ask:show-native-menu',
  'quick-ask:open-model-dropdown',
  'model-dropdown:select',
  'model-dropdown:dismiss',
  'model-dropdown:resize',
  'model-tooltip:show',
  'model-tooltip:hide',
  'model-tooltip:start-hide',
  'model-tooltip:cancel-hide',
  'model-tooltip:resize',
  'db:local-profile:inspect-legacy-claim',
  'db:local-profile:claim-legacy',
  'db:local-profile:authorize',
  'db:conversations:list',
  'db:conversations:list-by-project',
  'db:conversations:list-archived',
  'db:conversations:get',
  'db:conversations:create',
  'db:conversations:update',
  'db:conversations:delete',
  'db:conversations:restore',
  'db:conversations:hard-delete',
  'db:messages:list',
  'db:messages:list-page',
  'db:messages:get',
  'db:messages:create',
  'db:messages:persist-local-create',
  'db:messages:persist-local-delete',
  'db:messages:persist-local-update',
  'db:messages:upsert-remote',
  'db:messages:update',
  'db:messages:delete',
  'db:messages:count',
  'db:messages:reconcile-remote-snapshot',
  'db:messages:search',
  'db:messages:bulk-create',
  'db:projects:list',
  'db:projects:get',
  'db:projects:create',
  'db:projects:update',
  'db:projects:softDelete',
  'db:projects:delete',
  'db:project-files:list',
  'db:project-files:create',
  'db:project-files:delete',
  'db:memories:list',
  'db:memories:list-global',
  'db:memories:list-by-conversation',
  'db:memories:get',
  'db:memories:create',
  'db:memories:update',
  'db:memories:softDelete',
  'db:memories:delete',
  'db:settings:get',
  'db:settings:set',
  'db:settings:get-all',
  'db:settings:set-many',
  'db:settings:delete',
  'db:providers:list',
  'db:providers:get',
  'db:providers:upsert',
  'db:providers:replace',
  'db:providers:delete',
  'db:providers:set-enabled',
  'db:custom-models:list',
  'db:custom-models:add',
  'db:custom-models:remove',
  'db:discovered-models:list',
  'db:pinned-models:list',
  'db:pinned-models:set',
  'db:pinned-models:pin',
  'db:pinned-models:unpin',
  'db:committee-presets:list',
  'db:committee-presets:upsert',
  'db:committee-presets:delete',
  'db:sync-log:append',
  'db:sync-log:unsynced',
  'db:sync-log:unsynced-prefix',
  'db:sync-log:has-unsynced-prefix',
  'db:sync-log:mark-synced',
  'db:sync-log:prune',
]);

const mayListen = createAllowList([
  'desktop-update:state-changed',
  'desktop-update:open',
  'desktop-session:snapshot',
  'quick-ask:receive-message',
  'model-dropdown:set-current',
  'model-dropdown:selected',
  'model-tooltip:set-content',
  'desktop-zibbo:enabled-changed',
  'desktop-zibbo:size-changed',
  'desktop-zibbo:open-settings',
  'desktop-zibbo:receive-quick-ask',
  'desktop-zibbo:open-activity',
  'desktop-zibbo:stop-chat-activity',
  'desktop-zibbo:refresh-chat-activity',
]);

export function createMainWindowBridge(link: BridgeLink): DesktopBridge {
  /** A payload above the limit never leaves the page. */
  async function invokeWithin(
    limit: { bytes: number; message: string },
    sizeBytes: number,
    channel: string,
    payload: object,
  ): Promise<IpcResult> {
    if (sizeBytes > limit.bytes) return { success: false, error: limit.message };
    return (await link.invoke(channel, payload)) as IpcResult;
  }

  return {
    getPlatform: () => process.platform as DesktopPlatform,
    getVersion: () => link.invoke('app:get-version'),
    desktopUpdate: {
      getState: () => link.invoke('desktop-update:get-state'),
      check: () => link.invoke('desktop-update:check'),
      download: () => link.invoke('desktop-update:download'),
      restart: () => link.invoke('desktop-update:restart'),
      onStateChanged: (callback) => link.on('desktop-update:state-changed', (state) => callback(state)),
      onOpen: (callback) => link.on('desktop-update:open', () => callback()),
    },
    copyImageToClipboard: (buffer) =>
      invokeWithin(TEMPORARY_FILE_LIMIT, buffer.byteLength, 'clipboard:copy-image', { buffer }),
    saveImage: (buffer, defaultFileName) =>
      invokeWithin(TEMPORARY_FILE_LIMIT, buffer.byteLength, 'dialog:save-image', { buffer, defaultFileName }),
    saveFile: (buffer, defaultFileName, kind) =>
      invokeWithin(GENERATED_DOCUMENT_LIMIT, buffer.byteLength, 'dialog:save-file', { buffer, defaultFileName, kind }),
    savePdf: (html, defaultFileName) =>
      invokeWithin(GENERATED_DOCUMENT_LIMIT, new TextEncoder().encode(html).byteLength, 'dialog:save-pdf', {
        html,
        defaultFileName,
      }),
    copyFileToClipboard: (buffer, fileName, mimeType) =>
      invokeWithin(TEMPORARY_FILE_LIMIT, buffer.byteLength, 'clipboard:copy-file', { buffer, fileName, mimeType }),
    stageFile: (buffer, fileName, mimeType) =>
      invokeWithin(TEMPORARY_FILE_LIMIT, buffer.byteLength, 'file:stage', { buffer, fileName, mimeType }),
    showItemInFolder: (path) => link.invoke('shell:show-item-in-folder', path),
    openFile: (buffer, fileName) =>
      invokeWithin(TEMPORARY_FILE_LIMIT, buffer.byteLength, 'shell:open-file', { buffer, fileName }),
    setTrafficLightPosition: (x, y) => link.invoke('window:set-traffic-light-position', { x, y }),
    // No page of the main window has one-way messages to send.
    send: () => {},
    invoke: (channel, ...args) =>
      mayInvoke(channel)
        ? link.invoke(channel, ...args)
        : Promise.reject(new Error(`IPC channel "${channel}" is not allowed`)),
    on: (channel, callback) => {
      if (mayListen(channel)) return link.on(channel, callback);
      console.warn(`[desktop] IPC channel "${channel}" is not allowed for listening`);
      return () => {};
    },
  };
}
