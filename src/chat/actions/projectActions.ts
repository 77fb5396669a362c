/*
 * Creates, edits and removes projects in the store, for the user as well as for changes that
 * arrive from elsewhere. User input passes through validateProjectFields before it reaches the
 * store. Both ways of removal share withoutProject, so they leave the same state behind.
 */
import { createRandomId, nowIso } from '../../foundation/ids';
import type { Project } from '../../foundation/records/project';
import { chatServices } from '../chatServices';
import type { ChatStore, GetChat, ProjectActions, SetChat } from '../chatStoreTypes';
import { validateProjectFields } from '../validateProjectFields';

export function projectActions(set: SetChat, _get: GetChat): ProjectActions {
  // Stamps a new updatedAt with each change. An unknown id changes no project.
  const patchProject = (projectId: string, changes: Partial<Project>) =>
    set((state) => ({
      projects: state.projects.map((it) => (it.id === projectId ? { ...it, ...changes, updatedAt: nowIso() } : it)),
    }));

  return {
    async createProject({ name, description = '' }) {
      const fields = validateProjectFields({ name, description });
      const id = createRandomId();
      const now = nowIso();
      const project = { ...fields, id, instructions: null, createdAt: now, updatedAt: now, deletedAt: null };
      // Awaited before the project is added: if sending rejects, the store stays unchanged and the
      // caller gets the error.
      await chatServices().sendNewProject(project);
      set((state) => ({ projects: [...state.projects, project] }));
      return id;
    },

    async updateProjectDetails(projectId, { name, description }) {
      // Fields that weren't passed are left out, so they are neither validated nor overwritten. If
      // none remain, updatedAt stays, too.
      const changes = validateProjectFields({
        ...(name !== undefined && { name }),
        ...(description !== undefined && { description }),
      });
      if (Object.keys(changes).length > 0) patchProject(projectId, changes);
    },

    async updateProjectInstructions(projectId, instructions) {
      patchProject(projectId, validateProjectFields({ instructions }));
    },

    async deleteProject(projectId) {
      set((state) => withoutProject(state, projectId));
    },

    // A known project is replaced as a whole at its position and keeps the updatedAt it came with.
    upsertRemoteProject: (project) =>
      set(({ projects }) => ({
        projects: projects.some((it) => it.id === project.id)
          ? projects.map((it) => (it.id === project.id ? project : it))
          : [...projects, project],
      })),

    removeRemoteProject: (projectId) => set((state) => withoutProject(state, projectId)),
  };
}

/**
 * Drops the project's file list with it and leaves the project if it is the active one. Its
 * conversations aren't touched.
 */
function withoutProject(state: ChatStore, projectId: string): Partial<ChatStore> {
  const { [projectId]: _files, ...projectFiles } = state.projectFiles;
  return {
    projects: state.projects.filter((it) => it.id !== projectId),
    projectFiles,
    ...(state.activeProjectId === projectId && { activeProjectId: null, orderedListComposerExpanded: false }),
  };
}
