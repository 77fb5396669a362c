/*
 * Answers the requests of the Work interface without running anything: capabilities are read from
 * the constant state of useWorkStore, and the other requests are refused with one message.
 */
import { useWorkStore } from './workStore';

export const WORK_UNAVAILABLE_MESSAGE = 'Work is not included in this Quorvanel Desktop build.';

export const WORK_FOLDER_GRANT_MAX_COUNT = 0;
export const WORK_LOCAL_CONTEXT_MAX_BLOCKS = 0;
export const WORK_LOCAL_CONTEXT_MAX_CHARS = 0;
export const WORK_SKILL_ARCHIVE_MAX_BYTES = 0;

/**
 * Resolves instead of rejecting, so a caller has to check success. A catch block won't see the
 * refusal.
 */
const refuse = async () => ({ success: false, error: WORK_UNAVAILABLE_MESSAGE }) as const;

export const workHost = {
  getCapabilities: async () => ({ success: true, data: useWorkStore.getState().computerCapability }) as const,
  requestComputerAccess: refuse,
  importSkillArchive: refuse,
  pickFolder: refuse,
  releaseFolderGrant: refuse,
  startRun: refuse,
  steerRun: refuse,
  pauseRun: refuse,
  resumeRun: refuse,
  stopRun: refuse,
  takeOverRun: refuse,
  resolveApproval: refuse,
  resolveUserAction: refuse,
};

/**
 * Rejects, unlike the methods of workHost, since its promise has no result that could carry an
 * error.
 */
export async function beginWorkSubmission(): Promise<never> {
  throw new Error(WORK_UNAVAILABLE_MESSAGE);
}

export function countWorkContextLines(text: string): number {
  // Splitting '' would give one empty line, hence the separate 0.
  return text === '' ? 0 : text.split(/\r?\n/).length;
}
