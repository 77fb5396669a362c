import type { GetChat, SetChat } from '../chatStore';

/** Project files live in the cloud. These actions fail with a text that can be shown. */
export interface ProjectFileActions {
  loadProjectFiles(projectId: string): Promise<void>;
  uploadProjectFile(projectId: string, file: File): Promise<void>;
  deleteProjectFile(projectId: string, fileId: string): Promise<void>;
}

export function projectFileActions(_set: SetChat, _get: GetChat): ProjectFileActions {
  return {
    async loadProjectFiles() {
      throw new Error('loadProjectFiles is not built yet');
    },
    async uploadProjectFile() {
      throw new Error('uploadProjectFile is not built yet');
    },
    async deleteProjectFile() {
      throw new Error('deleteProjectFile is not built yet');
    },
  };
}
