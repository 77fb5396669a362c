/*
 * Loads, uploads and deletes the files of a project. While signed in, the cloud decides what the
 * store shows, and the local database only receives copies; while signed out, those copies are
 * what gets loaded. Cloud failures reach the caller as errors, but failures to write the local
 * copies don't.
 */
import { type ApiEnvelope, apiClient } from '../../foundation/api/apiClient';
import { projectsApi } from '../../foundation/api/projectsApi';
import type { ProjectFile } from '../../foundation/records/project';
import { dbService } from '../../persistence/dbService';
import { chatServices } from '../chatServices';
import type { GetChat, ProjectFileActions, SetChat } from '../chatStoreTypes';
import { projectFileFromRow } from '../projectRows';

export function projectFileActions(set: SetChat, get: GetChat): ProjectFileActions {
  // Applies the change to the list as it is at that moment, not as it was before a request, so
  // changes made in the meantime aren't lost. A project without a list starts with an empty one.
  const changeFiles = (projectId: string, change: (files: ProjectFile[]) => ProjectFile[]) =>
    set((state) => ({
      projectFiles: { ...state.projectFiles, [projectId]: change(state.projectFiles[projectId] ?? []) },
    }));

  return {
    async loadProjectFiles(projectId) {
      const account = apiClient.captureAccountIdentity();
      const files = account ? await loadFromCloud(projectId) : await loadLocalCopies(projectId);
      // The user may have signed out or switched accounts during the request. Files of the earlier
      // account must then reach neither the store nor the local copies.
      if (account && !apiClient.isAccountIdentityCurrent(account)) return;
      changeFiles(projectId, () => files);
      if (account) await writeLocally(() => mirrorFiles(projectId, files));
    },

    async uploadProjectFile(projectId, file) {
      // Extracted first, because the text is sent along with the file. If this or the upload
      // fails, the list stays unchanged.
      const extractedText = await chatServices().extractProjectFileText(file);
      const reply = await projectsApi.uploadFile(projectId, file, extractedText);
      if (!reply.success) throw new Error(reply.error.message || 'Upload failed');
      const uploaded = projectFileFromRow({ ...reply.data, extracted_text: extractedText });
      changeFiles(projectId, (files) => [...files, uploaded]);
      await writeLocally(() => dbService.projectFiles.create(uploaded));
    },

    async deleteProjectFile(projectId, fileId) {
      // Both are read before the file is removed, since the rollback needs them. If the list or
      // the file is missing, position is -1 and file is undefined, so nothing is restored.
      const position = get().projectFiles[projectId]?.findIndex((it) => it.id === fileId) ?? -1;
      const file = get().projectFiles[projectId]?.[position];
      // Optimistic update with rollback: the file returns to its place if the cloud can't delete it.
      changeFiles(projectId, (files) => files.filter((it) => it.id !== fileId));
      const reply = await projectsApi.deleteFile(projectId, fileId);
      if (reply.success) return writeLocally(() => dbService.projectFiles.delete(fileId));

      if (file) {
        // The list may have changed during the request. A file that is already back isn't added
        // twice, and a position beyond the end appends: position 3 in a list that now has two
        // files puts it last.
        changeFiles(projectId, (files) =>
          files.some((it) => it.id === fileId) ? files : files.toSpliced(position, 0, file),
        );
      }
      const error = new Error(reply.error.message || 'Unable to delete project file');
      console.error('[projects] failed to delete project file:', error);
      throw error;
    },
  };
}

async function loadFromCloud(projectId: string): Promise<ProjectFile[]> {
  // Both requests run at once, and the failure of either one fails the whole load.
  const [list, context] = await Promise.all([projectsApi.listFiles(projectId), projectsApi.listFileContext(projectId)]);
  const { files } = dataOf(list);
  const texts = new Map(dataOf(context).files.map((it) => [it.id, it]));
  return files.map((row) => {
    // A file without a context entry is still listed, with no text and not marked as truncated.
    const text = texts.get(row.id);
    const file = projectFileFromRow({ ...row, extracted_text: text?.extracted_text });
    return { ...file, contextTruncated: text?.truncated ?? false };
  });
}

function dataOf<Data>(reply: ApiEnvelope<Data>): Data {
  if (reply.success) return reply.data;
  throw new Error(reply.error.message || 'Unable to load project files');
}

async function loadLocalCopies(projectId: string): Promise<ProjectFile[]> {
  try {
    return await dbService.projectFiles.list(projectId);
  } catch {
    // The user can solve this by signing in.
    throw new Error('Project cloud context is unavailable while signed out');
  }
}

async function mirrorFiles(projectId: string, files: readonly ProjectFile[]): Promise<void> {
  // If the stored copies can't be read, nothing is deleted, but the current files are still
  // written.
  const stored = await dbService.projectFiles.list(projectId).catch(() => []);
  const gone = stored.filter((copy) => !files.some((file) => file.id === copy.id));
  // Waits for all writes, so one that fails doesn't keep the others from finishing.
  await Promise.allSettled([
    ...gone.map((copy) => dbService.projectFiles.delete(copy.id)),
    ...files.map((file) => dbService.projectFiles.create(file)),
  ]);
}

/** Updates the local copy, which is used only while signed out. Failures are ignored. */
async function writeLocally(write: () => Promise<unknown>): Promise<void> {
  if (dbService.isAvailable) await write().catch(() => {});
}
