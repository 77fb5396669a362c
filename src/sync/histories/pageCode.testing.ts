import { useChatStore } from '../../chat/chatStore';
import { DONE, installScriptedProvider, SCRIPTED_MODEL, say } from '../../chat/scriptedProvider.testing';
import { startChat } from '../../chat/startChat';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import { initDatabaseSync } from '../../mirror/initDatabaseSync';
import { loadMessagesForConversation } from '../../mirror/loadMessagesForConversation';
import { forceSync } from '../cloudSync';
import { cloudSyncService, settingsSyncService } from '../cloudSyncServices';
import { useSyncStatusStore } from '../syncStatusStore';

export type Page = Awaited<ReturnType<typeof openPage>>;

/** The model replies to questions with this word, and refuses all others. */
export const ANSWERED = 'Please';

/** The main window without its interface. `pauseMs` returns the time between the two halves of a reply. */
export async function openPage(pauseMs: () => number) {
  startChat();
  const status = await initDatabaseSync();
  if (status !== 'ready') throw new Error(`The app did not start: ${status}`);
  let replyCount = 0;
  installScriptedProvider('openai', {
    async *streamCompletion({ messages }): AsyncGenerator<StreamEvent, void> {
      if (!JSON.stringify(messages).includes(ANSWERED)) {
        yield { type: 'error', message: 'No', code: 'UNKNOWN' };
        return;
      }
      yield say(`Reply ${++replyCount}`);
      await new Promise((resolve) => setTimeout(resolve, pauseMs()));
      yield say(' to the end');
      yield DONE;
    },
  });
  useChatStore.getState().setModel(SCRIPTED_MODEL);
  settingsSyncService.start(() => true);
  void cloudSyncService.start(() => true);
  return {
    chat: useChatStore.getState,
    settings: useAppSettingsStore.getState,
    syncStatus: () => useSyncStatusStore.getState().status,
    loadMessages: loadMessagesForConversation,
    forceSync,
    stop() {
      cloudSyncService.stop?.();
      settingsSyncService.stop?.();
    },
  };
}
